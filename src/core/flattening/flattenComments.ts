import { giveMissingLooks } from '../comments/file/lookForPrint';
import { createDrawAround } from '../content/drawAround';
import { isolateResources } from '../content/resources';
import { isOnScreen, paintLooks, placedLooks } from '../pdf/annotationDrawings';
import { annotations } from '../pdf/annotations';
import { asDict, deleteEntries, ensureDict, entryAt, nameAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../pdf/pdflib';
import { annotationsInPlace, isGrouped, removeWithAnswers } from '../redaction/redactBeside';
import { type FlattenGroup, groupOfSubtype } from './flattenChoice';

/**
 * Draws the comments of these groups into their pages, as the screen shows them. Nothing else is left of them, nor of what
 * was answered to them. Gives the files that went with them.
 */
export async function flattenComments(doc: PDFDocument, groups: readonly FlattenGroup[]): Promise<PDFObject[]> {
  const isChosen = (dict: PDFDict) => groups.some(group => group === groupOfSubtype(nameAt(dict, 'Subtype') ?? ''));
  const around = createDrawAround(doc.context);
  const files: PDFObject[] = [];
  const commented = doc.getPages().flatMap(page => {
    const going = new Set(annotationsInPlace(annotations(page)).flatMap(({ dict }) => (isChosen(dict) ? dict : [])));
    return going.size ? [{ page, going }] : [];
  });
  const drawn = new Set(commented.flatMap(({ going }) => [...going].filter(isOnScreen)));
  const isDrawn = (dict: PDFDict) => drawn.has(dict);
  await giveMissingLooks(
    doc,
    commented.map(({ page }) => page),
    isDrawn,
  );

  for (const { page, going } of commented) {
    const looks = placedLooks(page, isDrawn);
    if (looks.length) {
      isolateResources(page);
      await around.over(page, paintLooks(looks, ensureDict(page.node, 'Resources')).join('\n'));
    }
    for (const { dict } of annotations(page)) leaveGroup(dict, going);
    files.push(...removeWithAnswers(page, ({ dict }) => going.has(dict)));
  }
  return files;
}

/** Of two that stand for one comment, such as a new word and the line through the old one, one may stay alone. */
function leaveGroup(dict: PDFDict, going: ReadonlySet<PDFDict>) {
  const leader = isGrouped(dict) && asDict(dict.context.lookup(entryAt(dict, 'IRT')));
  if (leader && going.has(leader) !== going.has(dict)) deleteEntries(dict, 'IRT', 'RT');
}
