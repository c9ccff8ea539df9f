import { sha256 } from '@noble/hashes/sha2.js';
import { annotations } from '../../pdf/annotations';
import { inheritedAt, nameAt, nameText } from '../../pdf/objects';
import { PDFArray, PDFDict, type PDFObject, type PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { toHex } from '../../pdf/strings';

/** Entries that lead away from what is read, or differ after each save. */
const LEFT_OUT = new Set(
  // biome-ignore format: a list
  ['Parent', 'P', 'Popup', 'Kids', 'IRT', 'StructParent', 'StructParents', 'Metadata', 'PieceInfo', 'LastModified',
   'Length', 'A', 'AA', 'Dest', 'M', 'CreationDate', 'NM', 'OC', 'Properties'],
);
/** Objects of a page lie one in the other no deeper than this, unless they go round in a circle. */
const DEEPEST = 24;

/**
 * Tells pages apart by all that their words are read from, whatever the numbers of their objects. What they share, such as
 * fonts, is looked at once for each document.
 */
export function createTextDigests() {
  const known = new Map<PDFRef, string>();

  function digest(hash: ReturnType<typeof sha256.create>, object: PDFObject | undefined, { doc }: PDFPage, depth = 0) {
    const write = (text: string) => hash.update(encoder.encode(text));
    const page = { doc } as PDFPage;
    if (depth > DEEPEST) write('…');
    else if (object instanceof PDFRef) {
      const digestOfIt = known.get(object) ?? 'itself';
      if (!known.has(object)) {
        known.set(object, digestOfIt);
        const own = sha256.create();
        digest(own, doc.context.lookup(object), page, depth + 1);
        known.set(object, toHex(own.digest()));
      }
      write(known.get(object) as string);
    } else if (object instanceof PDFArray) {
      write('[');
      for (const item of object.asArray()) digest(hash, item, page, depth + 1);
      write(']');
    } else if (object instanceof PDFStream) {
      const isPicture = nameAt(object.dict, 'Subtype') === 'Image';
      if (isPicture) return void write('picture');
      digest(hash, object.dict, page, depth + 1);
      hash.update(object.getContents());
    } else if (object instanceof PDFDict) {
      const entries = object.entries().map(([key, value]) => [nameText(key), value] as const);
      for (const [key, value] of entries.sort(([a], [b]) => (a < b ? -1 : 1)))
        if (!LEFT_OUT.has(key)) {
          write(`/${key} `);
          digest(hash, value, page, depth + 1);
        }
    } else write(`${object} `);
  }

  return (page: PDFPage): string => {
    const hash = sha256.create();
    for (const key of ['Resources', 'MediaBox', 'CropBox', 'Rotate']) {
      digest(hash, inheritedAt(page.node, key), page);
      hash.update(encoder.encode(key));
    }
    digest(hash, page.node.Contents(), page);
    for (const { dict } of annotations(page)) {
      digest(hash, dict, page);
      digest(hash, inheritedAt(dict, 'V'), page);
    }
    return toHex(hash.digest());
  };
}

const encoder = new TextEncoder();
