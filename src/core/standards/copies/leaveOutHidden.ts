import { fileNameOf } from '../../attachments/readAttachments';
import { loseAnnotations } from '../../cleaning/loseAnnotations';
import { giveMissingLooks, isOfComment } from '../../comments/file/lookForPrint';
import { annotationsInPlace } from '../../comments/redactBeside';
import { isOnScreen } from '../../content/annotationDrawings';
import { freeNames } from '../../document/attachment';
import type { Losses } from '../../document/losses';
import { dropUnshownFields } from '../../forms/file/rebuildAcroForm';
import { annotations, type PageAnnotation } from '../../pdf/annotations';
import { emptyLook } from '../../pdf/emptyLook';
import { asDict, asText, dictAt, ensureDict, entryAt, nameAt, objectAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { namePairs, type TreePair, writeNameTree } from '../../pdf/trees';

/** Annotations that leave every archive. */
export const FORBIDDEN_ANNOTATIONS = ['Sound', 'Movie', 'Screen', '3D', 'RichMedia', 'FileAttachment', 'TrapNet'];
/** Of a film or a scene, the picture is part of the page. */
const PICTURES = ['Movie', 'Screen', '3D', 'RichMedia'];

const kindOf = (dict: PDFDict) => nameAt(dict, 'Subtype') ?? '';
const hasLook = (dict: PDFDict) => !!objectAt(dictAt(dict, 'AP'), 'N');

/**
 * An archive shows and prints all comments and fields that it has. So those that nobody sees leave it, and the others get
 * the pictures that they lack. Says how many have left it, without those whose files are told apart.
 */
export async function leaveOutHidden(doc: PDFDocument, losses: Losses): Promise<number> {
  const goes = ({ dict }: PageAnnotation) =>
    (!isOnScreen(dict) && kindOf(dict) !== 'Popup') ||
    (FORBIDDEN_ANNOTATIONS.includes(kindOf(dict)) && !(PICTURES.includes(kindOf(dict)) && hasLook(dict)));
  const commented = doc.getPages().filter(page => annotations(page).length > 0);
  const gone = commented.flatMap(page => {
    const going = annotations(page).filter(goes);
    loseAnnotations(page, goes, losses);
    const left = new Set(annotations(page).map(({ dict }) => dict));
    return going.filter(({ dict }) => !left.has(dict)).map(({ dict }) => kindOf(dict));
  });
  if (gone.includes('Widget')) dropUnshownFields(doc);

  const undrawn: PDFDict[] = [];
  for (const page of commented) {
    const inPlace = new Set(annotationsInPlace(annotations(page)).map(({ dict }) => dict));
    for (const { dict } of annotations(page)) {
      if (inPlace.has(dict) && isOfComment(dict)) undrawn.push(dict);
      // An answer is read beside the page, and so is what somebody thinks of a comment.
      const isUnseen = !inPlace.has(dict) && kindOf(dict) !== 'Popup' && (!isOnScreen(dict) || !hasLook(dict));
      if (isUnseen) setEntries(dict, { AP: { N: doc.context.register(emptyLook(dict)) }, AS: undefined });
    }
  }
  await giveMissingLooks(doc, undrawn);
  return gone.filter(kind => kind !== 'FileAttachment').length;
}

/** The files of comments become attachments of the document. */
export function keepFilesOfComments(doc: PDFDocument) {
  const found = doc.getPages().flatMap(page =>
    annotations(page).flatMap(({ dict }) => {
      const file = kindOf(dict) === 'FileAttachment' ? entryAt(dict, 'FS') : undefined;
      return file && dictAt(asDict(doc.context.lookup(file)), 'EF') ? [file] : [];
    }),
  );
  if (found.length === 0) return;
  const names = ensureDict(doc.catalog, 'Names');
  const pairs: TreePair[] = namePairs(dictAt(names, 'EmbeddedFiles'));
  const listed = new Set(pairs.map(([, file]) => doc.context.lookup(file)));
  const freeKey = freeNames(pairs.map(([key]) => asText(key) ?? ''));
  for (const file of found) {
    const specification = doc.context.lookup(file) as PDFDict;
    if (listed.has(specification)) continue;
    listed.add(specification);
    pairs.push([hexText(freeKey(fileNameOf(specification) ?? 'fichier')), file]);
  }
  writeNameTree(names, 'EmbeddedFiles', pairs);
}
