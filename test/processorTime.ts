/** What the work costs this process, in ms. The clock would count what else a busy computer does meanwhile. */
export async function processorTime(work: () => unknown) {
  const before = process.cpuUsage();
  await work();
  return process.cpuUsage(before).user / 1000;
}
