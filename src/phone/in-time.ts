/** Fails when an answer takes longer than so many ms: a service of the phone may keep silent for good. */
export function inTime<Result>(answer: Promise<Result>, ms = 10_000): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('No answer in time')), ms);
  });
  return Promise.race([answer, late]).finally(() => clearTimeout(timer));
}
