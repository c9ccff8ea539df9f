import { readFile } from 'node:fs/promises';
import type { InstalledFamily } from '../../bridge/systemFonts';
import { BOLD_WEIGHT, extractFace, NORMAL_WIDTH, REGULAR_WEIGHT } from '../../core/systemFonts/fontFiles';
import type { SystemFontFile } from '../../core/systemFonts/systemFonts';
import { type FontFolders, findFontFiles } from './fontFolders';
import { charactersOf, type InstalledFace, scanFaces } from './scanFaces';

export type FontInventory = ReturnType<typeof createFontInventory>;

/** The fonts that a document can be written with. Looked for at the first request: later ones show at the next start. */
export function createFontInventory(folders: FontFolders) {
  let scan: Promise<Map<string, InstalledFace[]>> | undefined;
  const installed = () => (scan ??= findFontFiles(folders).then(scanFaces).then(byFamily));

  return {
    async listFonts(): Promise<InstalledFamily[]> {
      const { compare } = new Intl.Collator('fr', { sensitivity: 'base' });
      const families = Array.from(await installed(), ([family, faces]) => ({
        family,
        bold: inStyle(faces, true, false).length > 0,
        italic: inStyle(faces, false, true).length > 0,
        boldItalic: inStyle(faces, true, true).length > 0,
      }));
      return families.sort((a, b) => compare(a.family, b.family));
    },

    /** Null for a family that is not installed. Fails when its file can't be read any more. */
    async readInstalledFont(family: string, bold: boolean, italic: boolean): Promise<SystemFontFile | null> {
      const families = await installed();
      const face = chooseFace(families.get(family) ?? families.get(alike(family, families)) ?? [], bold, italic);
      return face ? readFace(face) : null;
    },

    /** Together they have each of the characters that any installed font has. */
    async readFontsFor(characters: string, bold: boolean, italic: boolean): Promise<SystemFontFile[]> {
      const families = await installed();
      const missing = new Set(characters);
      const files: SystemFontFile[] = [];
      async function take(face: InstalledFace) {
        const found = await charactersOf(face, missing);
        if (found.length) files.push(await readFace(face));
        for (const character of found) missing.delete(character);
      }
      for (const family of [...LIKE_STANDARD, ...families.keys()]) {
        const face = chooseFace(families.get(family) ?? [], bold, italic);
        if (face && missing.size) await take(face);
      }
      return files;
    },
  };
}

/** Fonts that go with most texts around them, and have many letters. */
const LIKE_STANDARD = ['Arial', 'Liberation Sans', 'Segoe UI', 'Noto Sans', 'DejaVu Sans', 'Segoe UI Symbol'];

/** PDF files know their fonts by names without spaces: "TimesNewRoman" is "Times New Roman". */
function alike(family: string, families: ReadonlyMap<string, unknown>) {
  const plain = (name: string) => name.replace(/[\s-]/g, '');
  return [...families.keys()].find(name => plain(name) === plain(family)) ?? family;
}

const readFace = async ({ file, index, noSubset }: InstalledFace): Promise<SystemFontFile> => ({
  bytes: extractFace(await readFile(file), index),
  subset: !noSubset,
});

function byFamily(faces: InstalledFace[]) {
  const families = new Map<string, InstalledFace[]>();
  for (const face of faces) {
    // "@" marks the twin of an East Asian family for writing downwards.
    if (!face.embeddable || !face.hasOutlines || face.family.startsWith('@')) continue;
    const family = families.get(face.family) ?? [];
    family.push(face);
    families.set(face.family, family);
  }
  return families;
}

const inStyle = (faces: InstalledFace[], bold: boolean, italic: boolean) =>
  faces.filter(face => face.bold === bold && face.italic === italic);

const chooseFace = (faces: InstalledFace[], bold: boolean, italic: boolean) =>
  plainest(inStyle(faces, bold, italic)) ?? plainest(inStyle(faces, false, false)) ?? faces[0];

/** Some families give their light, black or condensed faces the family's own name. Among equals, the first. */
function plainest(faces: InstalledFace[]) {
  const offWidth = (face: InstalledFace) => Math.abs(face.width - NORMAL_WIDTH);
  const offWeight = (face: InstalledFace) => Math.abs(face.weight - (face.bold ? BOLD_WEIGHT : REGULAR_WEIGHT));
  return faces.toSorted((a, b) => offWidth(a) - offWidth(b) || offWeight(a) - offWeight(b))[0];
}
