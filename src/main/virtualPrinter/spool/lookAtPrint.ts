import { codeOf } from '../../saving/writeError';
import type { FileHolder } from '../../system/windows/fileHolder';
import { holderOf, openPrint } from './printFile';

interface PrintLook {
  /** It has the end of a PDF. */
  isWhole: boolean;
  holder: FileHolder;
}

const TAIL = 1024;

/** One that can't be read, as its writer still holds it, is not whole. */
export async function lookAtPrint(path: string, size: number): Promise<PrintLook> {
  let holder: FileHolder = 'shared';
  try {
    const file = await openPrint(path);
    try {
      holder = await holderOf(file);
      const tail = Buffer.alloc(Math.min(TAIL, size));
      await file.read(tail, 0, tail.length, size - tail.length);
      return { isWhole: /%%EOF\s*$/.test(tail.toString('latin1')), holder };
    } finally {
      await file.close();
    }
  } catch (error) {
    // Only its user may read it.
    return { isWhole: false, holder: ['EPERM', 'EACCES'].includes(codeOf(error)) ? 'another' : holder };
  }
}
