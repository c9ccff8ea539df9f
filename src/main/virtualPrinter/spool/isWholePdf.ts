import { openPrint } from './printFile';

const TAIL = 1024;

/** Whether the file has the end of a PDF. One that can't be read, as its writer still holds it, has none. */
export async function isWholePdf(path: string, size: number): Promise<boolean> {
  const file = await openPrint(path).catch(() => undefined);
  if (!file) return false;
  try {
    const tail = Buffer.alloc(Math.min(TAIL, size));
    await file.read(tail, 0, tail.length, size - tail.length);
    return /%%EOF\s*$/.test(tail.toString('latin1'));
  } catch {
    return false;
  } finally {
    await file.close();
  }
}
