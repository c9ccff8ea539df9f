/** What the work costs this process, in ms. The clock would count what else a busy computer does meanwhile. */
export async function processorTime(work: () => unknown) {
  const before = process.cpuUsage();
  await work();
  // Only their sum is exact: of a few milliseconds, either may be 0.
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
