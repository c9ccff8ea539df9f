import { open } from 'node:fs/promises';
import { characterMap } from '../../core/systemFonts/characterMap';
import {
  type FontFaceInfo,
  type ReadBytes,
  readFaceTable,
  readFontFaces,
  truncatedFont,
} from '../../core/systemFonts/fontFiles';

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

const facesOf = (file: string) =>
  readingFile(file, async read => (await readFontFaces(read)).map(face => ({ ...face, file })));

async function readingFile<Result>(file: string, use: (read: ReadBytes) => Promise<Result>): Promise<Result> {
  const handle = await open(file);
  try {
    return await use(async (offset, length) => {
      const { buffer, bytesRead } = await handle.read(new Uint8Array(length), 0, length, offset);
      if (bytesRead < length) throw truncatedFont();
      return buffer;
    });
  } finally {
    await handle.close();
  }
}

/** Of these characters, the ones that the face can draw. */
export async function charactersOf({ file, index }: InstalledFace, characters: Iterable<string>): Promise<string[]> {
  const table = await readingFile(file, read => readFaceTable(read, index, 'cmap')).catch(() => new Uint8Array());
  const has = characterMap(table);
  return Array.from(characters).filter(character => has(character.codePointAt(0) ?? 0));
}
