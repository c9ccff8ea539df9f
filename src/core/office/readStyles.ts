import type { ZipEntry } from '../zip/zipEntries';
import { readXmlPart } from './readXmlPart';
import { withSpaces } from './styleNames';

export type Parts = ReadonlyMap<string, ZipEntry>;

/** The names of a Word document's paragraph styles, by their ids. */
export async function wordStyles(parts: Parts): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  /** Of the style that is being read, once it has no name yet. */
  let id: string | undefined;
  await readXmlPart(parts.get('word/styles.xml'), {
    open(tag, attributes) {
      if (tag === 'w:style') {
        id = attributes['w:type'] === 'paragraph' ? attributes['w:styleId'] : undefined;
        if (id) names.set(id, id);
      } else if (tag === 'w:name' && id) {
        names.set(id, attributes['w:val']?.trim() || id);
        id = undefined;
      }
    },
  });
  return names;
}

/** The shown names of an OpenDocument text's own styles, by the names that it uses inside. */
export async function namedStyles(parts: Parts): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  if (!parts.has('content.xml')) return names;
  await readXmlPart(parts.get('styles.xml'), {
    open(tag, attributes) {
      const name = paragraphStyle(tag, attributes);
      if (name) names.set(name, attributes['style:display-name'] ?? withSpaces(name));
    },
  });
  return names;
}

export const paragraphStyle = (tag: string, attributes: Readonly<Record<string, string>>) =>
  tag === 'style:style' && attributes['style:family'] === 'paragraph' ? attributes['style:name'] : undefined;
