/** A deep copy, as the value would cross the wire. Unlike `structuredClone`, it takes reactive records too. */
export const plainCopy = <Value>(value: Value): Value =>
  value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);
