import { autoTag } from '../accessibility/tagging/autoTag';
import { picturesOf } from '../accessibility/tagging/markContent';
import { tagAdded } from '../accessibility/tagging/tagAdded';
import { storedZonesOf } from '../accessibility/zones/storedZones';
import { endTagging } from '../advancedEditor/layout/writeContinued';
import type { Rect } from '../geometry/geometry';
import { deleteEntries, entryAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { hasOwnLayer } from '../redaction/ownLayer';
import { describeFileFigures, emptyFigures } from '../structure/fileFigures';
import { isTagged as hasTags } from '../structure/mergeStructure';
import { TAGS_LEFT_KEY } from '../structure/ownKeys';
import { structureKind } from '../structure/readStructure';
import { type Build, copiesOf, type PlacedPage } from './build';

/** Paper needs no tags. */
const isTagged = ({ extras, options }: Build) => !!extras.tagging && !options.isPrint;

/** What the user has written about pictures names them by their ranks, which change when one is deleted. */
export function describedPictures(placed: PlacedPage, build: Build) {
  if (isTagged(build) && placed.record.altTexts?.some(Boolean))
    placed.pictures = picturesOf(placed.page, !!build.extras.tagLayout, misjudgedOn(placed));
}

/** Some programs name the pictures in a text, and mark them as decoration all the same. */
const misjudgedOn = ({ sourcePage, record }: PlacedPage) => emptyFiguresOf(sourcePage.doc).get(record.pageIndex) ?? [];

/** The tree of a file is read once for all its pages. */
const known = new WeakMap<PDFDocument, ReturnType<typeof emptyFigures>>();
function emptyFiguresOf(doc: PDFDocument) {
  const figures = known.get(doc) ?? (structureKind(doc) === 'other' ? emptyFigures(doc) : new Map<number, Rect[]>());
  known.set(doc, figures);
  return figures;
}

/** The document gets tags of the program's own, or keeps those that it has. */
export async function tagged(build: Build) {
  try {
    await tagAll(build);
  } finally {
    for (const { page } of build.pages) {
      deleteEntries(page.node, TAGS_LEFT_KEY);
      endTagging(page);
    }
  }
}

/** The document goes on with the tags of its files, to which those of new text come. */
export const keepsTags = (build: Build) => !isTagged(build) && !build.options.isPrint && copiesOf(build).some(hasTags);

async function tagAll(build: Build) {
  if (isTagged(build)) await tagAnew(build);
  else if (hasTags(build.out) && !build.options.isPrint) await tagChanges(build);
}

/** From what its pages show. */
async function tagAnew({ out, pages, extras, info, result, step }: Build) {
  step('balisage automatique');
  // The fonts of new text are not there yet.
  await out.flush();
  const { unreadablePages } = await autoTag(out, {
    zones: storedZonesOf(out),
    layout: !!extras.tagLayout,
    altTexts: new Map(pages.map(({ record }, index) => [index, record.altTexts ?? []])),
    described: new Map(pages.flatMap(({ pictures }, index) => (pictures ? [[index, pictures]] : []))),
    misjudged: new Map(pages.map((placed, index) => [index, misjudgedOn(placed)])),
    ...(info.language && { language: info.language }),
  });
  result.untaggedPages = unreadablePages;
}

/** Writes what the user has said of pictures into the tags of the files, on the pages that are redacted or on the others. */
export function describeKept(build: Build, areRedacted: boolean) {
  if (isTagged(build) || build.options.isPrint) return;
  const described = build.pages.flatMap(({ record: { altTexts, redactions } }, index) =>
    altTexts && redactions.length > 0 === areRedacted ? [[index, altTexts] as const] : [],
  );
  describeFileFigures(build.out, new Map(described));
}

/** Tags only what the editor has added to the pages, or taken from one to another, and what the user has said of pictures. */
async function tagChanges(build: Build) {
  const { out, pages } = build;
  describeKept(build, false);
  const changed = pages.flatMap(({ page, keepsLayer }) =>
    entryAt(page.node, TAGS_LEFT_KEY) || (!keepsLayer && hasOwnLayer(page)) ? page : [],
  );
  if (!changed.length) return;
  await out.flush();
  await tagAdded(out, changed);
}
