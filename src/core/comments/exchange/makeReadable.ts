import { joinBytes } from '../../../shared/joinBytes';
import { inflate, type Rect } from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import { deleteEntries, objectAt, setEntries, setEntry, setList, textAt } from '../../pdf/objects';
import { onlyPages } from '../../pdf/pageAlone';
import { rectOf } from '../../pdf/pageBoxes';
import { type PDFDict, type PDFPage, PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { endOfFile, HEADER, ONLY_HEADER, writeObjects } from '../../pdf/writeNumbered';
import { newAnnotationId } from '../annotation';
import { isHidden, privateCopy } from '../file/readComments';
import { isDrawnStamp, ownStampLabel } from '../file/readShape';
import { DATA_KEY } from '../file/storedComment';

/**
 * The document shows a stamp that only another program knows by the look in its file. From another file it comes with a
 * picture. Gives the drawings of these stamps, by their ranks: a PDF page each.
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
    if (!frame || isHidden(dict) || !isDrawnStamp(dict) || isOurs(dict)) continue;
    drawings.set(index, await drawnAlone(page, dict, frame));
    // The private copy makes it one of ours. All else it says itself.
    const copy = { id: newAnnotationId(), kind: 'stamp', rect: frame, label: ownStampLabel(dict) };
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

/** A comment that still has the look of another program is not. */
function isOurs(dict: PDFDict) {
  const copy = privateCopy(dict);
  return !!copy && copy.guest !== true;
}

/** The annotation with this rank alone in a file, which only shows it. The page stays as it is. */
export async function annotationAlone(page: PDFPage, rank: number): Promise<Uint8Array | undefined> {
  const { dict } = annotations(page).find(({ index }) => index === rank) ?? {};
  const frame = rectOf(objectAt(dict, 'Rect'));
  return dict && frame ? drawnAlone(page, dict, frame) : undefined;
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
