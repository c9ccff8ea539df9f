const REPORT_MS = 200;

/** Lets the user cancel also while there is nothing new to tell: what `report` throws ends the wait. */
export async function whileReporting<Result>(work: Promise<Result>, report: () => void): Promise<Result> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const cancelled = new Promise<never>((_, reject) => {
    timer = setInterval(() => {
      try {
        report();
      } catch (error) {
        reject(error);
      }
    }, REPORT_MS);
  });
  try {
    return await Promise.race([work, cancelled]);
  } finally {
    clearInterval(timer);
  }
}
