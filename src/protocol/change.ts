/** Changes a record in place, if there is one. `Object.assign` would also take fields and values that it can't have. */
export function change<T extends object>(record: T | undefined, fields: Partial<NoInfer<T>> | undefined): void {
  if (record) Object.assign(record, fields);
}
