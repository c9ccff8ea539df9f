/** On Windows: opens a file as programs do that share it less than Node.js does. Returns what closes it. */
export async function holdFile(path: string, sharing: number) {
  const windows = await import('../src/main/system/windows/holdFile');
  return windows.holdFile(path, sharing);
}
