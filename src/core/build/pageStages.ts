import { keepZones } from '../accessibility/zones/keepZones';
import { loadFaces } from '../addedObjects/textRuns';
import { isOfText } from '../advancedEditor/layout/continuation';
import { readToWrite, writeContinued } from '../advancedEditor/layout/writeContinued';
import { writeComments } from '../comments/file/writeComments';
import { drawnBy, pruneResources } from '../content/resources';
import { loseContent } from '../document/losses';
import { findTakenWidgets, settleTakenWidgets } from '../forms/file/takenWidgets';
import { normalizeRotation } from '../geometry/crop';
import { intersect } from '../geometry/geometry';
import { linkRefsAt } from '../links/linkAnnotations';
import { writeOcrText } from '../ocr/words/writeOcrText';
import { editsContent } from '../pageObjects/contentEdits';
import { editContent } from '../pageObjects/editContent';
import { removeAnnotationRefs } from '../pdf/annotations';
import { deleteEntries, objectAt, setEntry } from '../pdf/objects';
import { applyCrop, pageRotation, setVisibleBox, shownBox } from '../pdf/pageBoxes';
import type { PDFRef } from '../pdf/pdflib';
import { DEFAULT_REDACTION_STYLE } from '../redaction/coverStyle';
import { eraseInPictures } from '../redaction/drawings/eraseInPictures';
import { noteRemoved } from '../redaction/fonts/forgetLetters';
import { dropOldCopies, hasOwnLayer } from '../redaction/ownLayer';
import { redactedAreas } from '../redaction/redactedAreas';
import { type RedactionTools, redactPage } from '../redaction/redactPage';
import { silencedText } from '../redaction/silenceTitles';
import { removedTexts } from '../redaction/traces/removedTexts';
import { isScanEdit } from '../text/scans/erasedAreas';
import { wordsLeft } from '../text/scans/wordsLeft';
import type { Build, PageStage, PlacedPage } from './build';
import { describedPictures, keepsTags } from './tagged';
import { touchedObjects } from './touchedObjects';

/** What is done to each page, in this order. */
export const PAGE_STAGES: readonly PageStage[] = [
  // Before anything remembers the pictures of the page.
  correctedScans,
  describedPictures,
  rotate,
  resize,
  removeLayer,
  removeTaken,
  editOwnContent,
  continued,
  // What lies under a zone goes from them too.
  letterheads,
  redact,
  crop,
  recognisedText,
  addedToPage,
  comments,
  ({ page, sourcePage, record }, { extras }) => keepZones(page, sourcePage, record, extras.readingZones?.[record.id]),
];

/** What was corrected on the picture of a page leaves it. Elsewhere the picture stays as it was. */
async function correctedScans({ page, record }: PlacedPage, { losses, options, step }: Build) {
  if (!record.textEdits.some(isScanEdit)) return;
  try {
    const before = await eraseInPictures(page, record.textEdits, options.pictures);
    losses.scans.set(page, before);
    for (const ref of before) losses.drawings.add(ref);
  } catch (reason) {
    step(`ancien texte gardé par une image : ${reason}`);
    losses.scans.set(page, 'kept');
  }
}

function rotate({ page, sourcePage, record }: PlacedPage) {
  if (record.rotation) setEntry(page.node, 'Rotate', normalizeRotation(pageRotation(sourcePage) + record.rotation));
}

function resize({ page, record }: PlacedPage) {
  if (record.size) setVisibleBox(page, record.size.view);
}

/** Before all that reads or changes the page's own content. One that has nothing new to say stays. */
function removeLayer(placed: PlacedPage, { layer, losses, decorations, options: { flatten } }: Build) {
  const { page, record } = placed;
  if (!record.takenLayer) dropOldCopies(page);
  // In files of earlier versions, text from the page before is in the layer.
  placed.keepsLayer = !record.objects.some(isOfText) && decorations.keepsLayer(placed);
  if (placed.keepsLayer && !flatten) return layer.keepOn(page);
  const hasNew = record.objects.length > 0 || !!decorations.on(placed);
  // With the fonts that it has, which may be missing here.
  placed.isDone = decorations.asContent && hasNew && record.objects.length === 0 && decorations.isDone(placed);
  const isUnread = !record.takenLayer && (hasNew || editsContent(record) || !!flatten) && hasOwnLayer(page);
  if (placed.isDone || isUnread || placed.keepsLayer) layer.makeContent(page);
  else if (record.takenLayer) {
    const isSound = !!record.takenLayer.drawn && !editsContent(record) && record.redactions.length === 0;
    for (const form of layer.removeFrom(page, isSound)) losses.drawings.add(form);
    // Tags of what stood there would keep it in the file.
    losses.tags.redrawn.add(page);
  }
}

/** Annotations are found by their ranks in /Annots, so all are found before the first is removed. */
function removeTaken(placed: PlacedPage, { losses }: Build) {
  const { page, sourcePage, record } = placed;
  placed.takenWidgets = findTakenWidgets(sourcePage, page, record.fields);
  if (record.takenLinks) {
    const taken = linkRefsAt(page, new Set(record.takenLinks.map(link => link.index)));
    const staying = new Set(record.newLinks.map(link => link.origin?.index));
    removeAnnotationRefs(
      page,
      [...taken].flatMap(([index, ref]) => (staying.has(index) ? [] : ref)),
    );
    placed.takenLinks = new Map([...taken].filter(([index]) => staying.has(index)));
  }
  const removed = settleTakenWidgets(page, record.fields, placed.takenWidgets);
  if (record.takenLinks || removed) losses.annotations = true;
}

async function editOwnContent({ page, record }: PlacedPage, { result, losses, options }: Build) {
  if (!editsContent(record)) return;
  const drawn = drawnBy(page);
  // These would go on showing and holding what was on the page before.
  deleteEntries(page.node, 'Thumb', 'PieceInfo');
  const isTagged = objectAt(page.node, 'StructParents') !== undefined;
  const { failed, lostLinks, textsOver, tags, lost } = await editContent(page, record, {
    isTagged,
    movesLinks: true,
    findsTextsOver: true,
    pictures: options.binaries,
  });
  result.failedTextEdits += failed;
  result.textsOver.push(...textsOver.map(id => ({ pageId: record.id, id })));
  if (lostLinks) losses.annotations = true;
  if (tags.length) losses.tags.rewritten.set(page.ref, tags);
  if (!lost) return;
  loseContent(losses, page, lost);
  pruneResources([page]);
  const stillDrawn = new Set(drawnBy(page));
  for (const ref of drawn) if (!stillDrawn.has(ref)) losses.drawings.add(ref);
}

/** Text that has come from the page before. */
async function continued(placed: PlacedPage, build: Build) {
  const { page, record } = placed;
  const { out, fontsFor } = build;
  const texts = record.objects.filter(isOfText);
  const text = texts.length && !placed.keepsLayer && readToWrite(page);
  if (!text) return;
  await writeContinued(page, text, texts, { out, fontsFor, isToTag: keepsTags(build) });
  // Who redacts has to read it, and its fonts.
  if (record.redactions.length) await out.flush();
  placed.record = { ...record, objects: record.objects.filter(object => !isOfText(object)) };
}

/** Pages that leave their document have the letterheads that they have there. */
const placeOf = ({ page, number, record }: PlacedPage, { options }: Build) =>
  [page, options.takenFrom?.numbers.get(record.id) ?? number, shownBox(page, { crop: record.crop })] as const;

async function letterheads(placed: PlacedPage, build: Build) {
  await build.overlays.writePage(...placeOf(placed, build));
}

/** Takes letters and drawings out of the page's content. What lies on the page is removed once all of it is written. */
async function redact(placed: PlacedPage, build: Build) {
  const { options, extras, fontsFor, step, losses, result } = build;
  const { page, record } = placed;
  if (record.redactions.length === 0) return;
  for (const object of record.objects) if (object.kind === 'text') await loadFaces(object.style, object.spans);
  const touched = touchedObjects(record.objects, redactedAreas(page, record.redactions));
  const objects = record.objects.filter(object => !touched.includes(object));
  // Only what lies under the zones goes from them, as from all else that the page draws.
  const writeTouched = () => build.layer.writePage(page, { objects: touched, asContent: true });
  if (touched.length) await writeTouched();
  const style = extras.redactionStyle ?? DEFAULT_REDACTION_STYLE;
  const tools: RedactionTools = {
    style,
    fontsFor,
    pictures: options.pictures,
    onRemoved(text, letters) {
      noteRemoved(losses.letters, text, letters);
      losses.words.set(page, silencedText(text, letters));
      result.removedTexts.push(...removedTexts(text, letters));
    },
    onRefusal: reason => step(`caviardage par une image de la page : ${reason}`),
  };
  const redacted = await redactPage(page, record, tools);
  await packBeside(redacted.packed, build);
  // The picture is that of the page alone.
  const isBare = redacted.lost === 'all';
  const hasLetterhead = isBare && (await build.overlays.writeOnPicture(...placeOf(placed, build)));
  if (isBare && touched.length) await writeTouched();
  if (hasLetterhead || (isBare && touched.length)) {
    const onRemoved: RedactionTools['onRemoved'] = (text, letters) => noteRemoved(losses.letters, text, letters);
    await packBeside((await redactPage(page, record, { ...tools, onRemoved })).packed, build);
  }
  loseContent(losses, page, redacted.lost);
  for (const ref of redacted.undrawn) losses.drawings.add(ref);
  if (redacted.lost === 'all') result.pagesAsPictures++;
  const ocrWords = record.ocrWords.filter(word => !record.redactions.some(zone => intersect(zone, word.rect)));
  const left = new Set(ocrWords);
  result.removedTexts.push(record.ocrWords.flatMap(word => (left.has(word) ? [] : word.text)).join(' '));
  placed.record = { ...record, ocrWords, objects };
}

/** So many contents are packed at once: each takes a quarter of a megabyte meanwhile. */
const PACKED_AT_ONCE = 8;

async function packBeside(packed: Promise<void>, { packing }: Build) {
  // A failure is that of the build, which waits for all of them.
  packed.catch(() => undefined);
  if (packing.push(packed) >= PACKED_AT_ONCE) await Promise.all(packing.splice(0));
}

function crop({ page, record }: PlacedPage) {
  if (record.crop) applyCrop(page, record.crop, 0);
}

async function recognisedText({ page, record }: PlacedPage, { out }: Build) {
  await writeOcrText(out, page, wordsLeft(record));
}

async function addedToPage(placed: PlacedPage, { layer, decorations, options }: Build) {
  const { page, record, keepsLayer, isDone } = placed;
  if (keepsLayer || isDone) return;
  const { objects } = record;
  const asContent = !!options.flatten;
  let added = decorations.on(placed);
  if (added && decorations.asContent && !asContent) {
    await layer.writePage(page, { objects: [], ...added, asContent: true });
    added = undefined;
  }
  if (added || objects.length) await layer.writePage(page, { objects, ...added, asContent });
}

async function comments({ page, record, annots }: PlacedPage, build: Build) {
  const { out, fontsFor, commentStreams: streams, losses, result } = build;
  const onLost = () => void result.lostBinaries++;
  const onReworded = (annotation: PDFRef) => void losses.tags.reworded.add(annotation);
  const tools = { out, fontsFor, streams, onLost, onReworded };
  if (await writeComments(page, record, annots, tools)) losses.annotations = true;
}
