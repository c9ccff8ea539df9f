import { joinBytes } from '../../../shared/joinBytes';
import { inflate, type Rect } from '../../document/geometry';
import { rectOf } from '../../pages/pageBoxes';
import { annotations } from '../../pdf/annotations';
import { deleteEntries, entryAt, nameAt, objectAt, setEntries, setEntry, setList, textAt } from '../../pdf/objects';
import { onlyPages } from '../../pdf/pageAlone';
import { type PDFDict, type PDFPage, PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { endOfFile, HEADER, ONLY_HEADER, writeObjects } from '../../pdf/writeNumbered';
import { newAnnotationId } from '../annotation';
import { hasLook } from '../file/hasLook';
import { isHidden } from '../file/readComments';
import { readEntries } from '../file/readEntries';
import { DATA_KEY } from '../file/storedComment';

/**
 * A document leaves to its file what it has no comment for. From another file that would be lost: a stamp that only its
 * program knows becomes one with a picture. Gives the drawings of these stamps, by their ranks: a PDF page each.
 */
export async function makeReadable(page: PDFPage): Promise<Map<number, Uint8Array>> {
  const { context } = page.doc;
  const list = annotations(page).map(({ ref, dict }) => ({ ref: ref ?? context.register(dict), dict }));
  const refs = list.map(({ ref }) => ref);
  setList(page.node, 'Annots', refs);
  const byName = new Map(list.map(({ ref, dict }) => [textAt(dict, 'NM'), ref]));
  const drawings = new Map<number, Uint8Array>();
  for (const [index, { dict }] of list.entries()) {
    // In FDF files, an answer names what it answers.
    const answered = textAt(dict, 'IRT');
    if (answered !== undefined) setEntry(dict, 'IRT', byName.get(answered));

    const frame = rectOf(objectAt(dict, 'Rect'));
    if (!frame || !isDrawnStamp(dict) || isKnown(dict)) continue;
    drawings.set(index, await drawnAlone(page, dict, frame));
    // The private copy makes it one of ours. All else it says itself.
    const copy = { id: newAnnotationId(), kind: 'stamp', rect: frame, label: nameAt(dict, 'Name') };
    // As the editor writes it, without the name of a tool. It is drawn as it stands on the page, turned and transparent.
    setEntries(dict, {
      [DATA_KEY]: hexText(JSON.stringify(copy)),
      Rect: inflate(frame, 1),
      Subj: undefined,
      Rotate: undefined,
      CA: undefined,
    });
  }
  return drawings;
}

/** It is a comment already, or nothing that one sees. */
const isKnown = (dict: PDFDict) => isHidden(dict) || !!entryAt(dict, DATA_KEY) || !!readEntries(dict, '');

const isDrawnStamp = (dict: PDFDict) => nameAt(dict, 'Subtype') === 'Stamp' && hasLook(dict);

/** The stamps on a page of the document that only another program knows, each alone in a file. The page stays as it is. */
export function foreignStamps(page: PDFPage): Promise<Uint8Array[]> {
  const stamps = annotations(page).flatMap(({ dict }) => {
    const frame = isDrawnStamp(dict) && !isKnown(dict) && rectOf(objectAt(dict, 'Rect'));
    return frame ? [drawnAlone(page, dict, frame)] : [];
  });
  return Promise.all(stamps);
}

/** A file whose page is the annotation's frame, and shows nothing else. */
export async function drawnAlone({ doc }: Pick<PDFPage, 'doc'>, annotation: PDFDict, frame: Rect): Promise<Uint8Array> {
  const alone = annotation.clone();
  deleteEntries(alone, 'P', 'Popup', 'IRT');
  const node = doc.context.obj({ Type: 'Page', MediaBox: frame, Resources: {}, Annots: [alone] }) as PDFDict;
  // The next two are those of its tree.
  const ref = PDFRef.of(doc.context.largestObjectNumber + 3);
  const { root, objects } = await onlyPages(doc, new Map([[ref, node]]), () => undefined);
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER);
  return joinBytes([HEADER, ...parts, endOfFile(begun, root)]);
}
