import type { ZipEntry } from '../zip/zipEntries';
import type { Parts } from './readStyles';
import { readXmlPart } from './readXmlPart';

/** The parts that Word shows as texts of the document ("altChunk"). They may be web pages, RTF, plain text, or documents. */
export async function embeddedTexts(parts: Parts): Promise<ZipEntry[]> {
  if (!parts.has('word/document.xml')) return [];
  const found = new Set<ZipEntry>();
  for (const [name, list] of parts) {
    const [, folder] = /^(.*\/)_rels\/[^/]*\.rels$/.exec(name) ?? [];
    if (!folder) continue;
    await readXmlPart(list, {
      open(_tag, { Type = '', Target = '' }) {
        const path = Target.startsWith('/') ? Target.slice(1) : folder + Target;
        const part = Type.endsWith('/aFChunk') && parts.get(path);
        if (part) found.add(part);
      },
    });
  }
  return [...found];
}
