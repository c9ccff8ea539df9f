import { writeComments } from '../comments/file/writeComments';
import { findTakenWidgets, removeTakenWidgets } from '../forms/takenWidgets';
import { french, t } from '../i18n';
import { linkRefsAt } from '../links/linkAnnotations';
import { normalizeRotation } from '../pages/crop';
import { applyCrop, pageRotation, visibleBox } from '../pages/pageBoxes';
import { removeAnnotationRefs } from '../pdf/annotations';
import { numberAt, setEntries, setEntry } from '../pdf/objects';
import { applyTextEdits } from '../text/edits/applyTextEdits';
import type { Build, PageStage, PlacedPage } from './build';
import { notYet } from './notYet';

/** What is done to each page, in this order. */
export const PAGE_STAGES: readonly PageStage[] = [
  drawRaster,
  rotate,
  removeTaken,
  editText,
  notYet(
    french('les modifications des objets'),
    ({ record }) => record.objectEdits.length || record.erasedZones?.length,
  ),
  refuseUnredacted,
  crop,
  notYet(french('le texte reconnu'), ({ record }) => record.ocrWords.length),
  notYet(french('les objets ajoutés'), ({ record }) => record.objects.length),
  notYet(french('les champs de formulaire'), ({ record }) => record.fields.some(field => !field.deleted)),
  comments,
];

async function drawRaster({ page, sourcePage, raster }: PlacedPage, { out }: Build) {
  if (!raster) return;
  const [x1, y1, x2, y2] = visibleBox(sourcePage);
  setEntries(page.node, { MediaBox: [x1, y1, x2, y2], UserUnit: numberAt(sourcePage.node, 'UserUnit') });
  // The library reads a JPEG from the start of its buffer.
  const image = await (raster[0] === 0x89 && raster[1] === 0x50
    ? out.embedPng(raster)
    : out.embedJpg(Uint8Array.from(raster)));
  page.drawImage(image, { x: x1, y: y1, width: x2 - x1, height: y2 - y1 });
}

function rotate({ page, sourcePage, record, raster }: PlacedPage) {
  if (record.rotation || raster)
    setEntry(page.node, 'Rotate', normalizeRotation(pageRotation(sourcePage) + record.rotation));
}

/** They are found by their ranks in /Annots, so all are found before the first is removed. */
function removeTaken(placed: PlacedPage) {
  const { page, sourcePage, record } = placed;
  placed.takenWidgets = findTakenWidgets(sourcePage, page, record.fields);
  if (record.takenLinks)
    removeAnnotationRefs(
      page,
      linkRefsAt(
        page,
        record.takenLinks.map(link => link.index),
      ),
    );
  if (placed.takenWidgets.size) removeTakenWidgets(page, placed.takenWidgets);
}

async function editText({ page, record }: PlacedPage, { out, result }: Build) {
  result.failedTextEdits += await applyTextEdits(out, page, record.textEdits);
}

/** So far a page can be redacted only by becoming its picture. */
function refuseUnredacted({ record, raster }: PlacedPage) {
  if (record.redactions.length && !raster) throw new Error(t('Caviardage impossible sur cette page.'));
}

function crop({ page, record }: PlacedPage) {
  if (record.crop) applyCrop(page, record.crop, 0);
}

async function comments({ page, record, annots }: PlacedPage, build: Build) {
  const { out, fontsFor, commentStreams: streams, result } = build;
  const onLost = () => void result.lostBinaries++;
  build.commentsRemoved += await writeComments(page, record, annots, { out, fontsFor, streams, onLost });
}
