import { open } from 'node:fs/promises';
import { type FontFaceInfo, readFontFaces, truncatedFont } from '../../core/systemFonts/fontFiles';

export interface InstalledFace extends FontFaceInfo {
  file: string;
}

/** Enough to keep a disk busy, and leaves threads to the documents that are opened meanwhile. */
const FILES_AT_ONCE = 8;

/** The faces of all files, in their order. A file that can't be read has none. */
export async function scanFaces(files: string[]): Promise<InstalledFace[]> {
  const facesByFile: InstalledFace[][] = [];
  const waiting = files.entries();
  const work = async () => {
    for (const [index, file] of waiting) facesByFile[index] = await facesOf(file).catch(() => []);
  };
  await Promise.all(Array.from({ length: FILES_AT_ONCE }, work));
  return facesByFile.flat();
}

async function facesOf(file: string) {
  const handle = await open(file);
  try {
    const faces = await readFontFaces(async (offset, length) => {
      const { buffer, bytesRead } = await handle.read(new Uint8Array(length), 0, length, offset);
      if (bytesRead < length) throw truncatedFont();
      return buffer;
    });
    return faces.map(face => ({ ...face, file }));
  } finally {
    await handle.close();
  }
}
