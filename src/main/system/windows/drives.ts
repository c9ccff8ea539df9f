import koffi from 'koffi';

const getLogicalDrives: () => number = koffi.load('kernel32.dll').func('uint32 __stdcall GetLogicalDrives()');

/** Names the drives without touching them: one whose server is away would hold us up for half a minute. */
export function listDrives(): string[] {
  // A bit for each letter.
  const found = getLogicalDrives();
  return [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].filter((_, index) => found & (1 << index)).map(letter => `${letter}:\\`);
}
