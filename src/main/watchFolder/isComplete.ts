import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { codeOf } from '../saving/writeError';

/** From the end of a file: some writers add a few bytes of their own. */
const TAIL = 1024;

const ZIP_END = 'PK\x05\x06';
const JPEG_END = '\xff\xd9';
const ENDS: Readonly<Record<string, string>> = {
  pdf: '%%EOF',
  jpg: JPEG_END,
  jpeg: JPEG_END,
  png: 'IEND',
  htm: '</html>',
  html: '</html>',
  docx: ZIP_END,
  docm: ZIP_END,
  xlsx: ZIP_END,
  xlsm: ZIP_END,
  pptx: ZIP_END,
  pptm: ZIP_END,
  odt: ZIP_END,
  ods: ZIP_END,
  odp: ZIP_END,
  xps: ZIP_END,
  oxps: ZIP_END,
};

/** For these Windows has no name: the file lies in the cloud, which doesn't answer, or an antivirus bars it. */
const UNNAMED = 'UNKNOWN';

/**
 * Whether nobody can read the file now, which may last for hours: Windows lets a program keep a file for itself, to write
 * it or only to show it.
 */
export async function isHeld(path: string) {
  try {
    await (await open(path)).close();
    return false;
  } catch (error) {
    return ['EBUSY', UNNAMED].includes(codeOf(error));
  }
}

/** Whether a file ends as its type does; undefined when that can't be told. One that can't be read now doesn't. */
export async function isComplete(path: string, size: number): Promise<boolean | undefined> {
  const end = ENDS[extname(path).slice(1).toLowerCase()];
  try {
    const file = await open(path);
    try {
      const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(TAIL), position: Math.max(0, size - TAIL) });
      const tail = buffer.toString('latin1', 0, bytesRead);
      return end === undefined ? undefined : tail.includes(end) || tail.toLowerCase().includes(end);
    } finally {
      await file.close();
    }
  } catch {
    return false;
  }
}
