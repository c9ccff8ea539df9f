/** How many workers share some pages: half of the processor stays free for all else. */
export const workersFor = (pages: number, most: number) =>
  Math.min(most, Math.ceil(navigator.hardwareConcurrency / 2), pages);
