// What the editing of a page's own text and the choice of zones need to know of a page of a file.

import { CSS_FAMILY } from '../../../core/addedObjects/cssFamily';
import type { PageRef } from '../../../core/document/pageRef';
import { type Matrix, moveRect, type Rect } from '../../../core/geometry/geometry';
import { contentEdits } from '../../../core/pageObjects/contentEdits';
import { spacedFontName } from '../../../core/pdfFonts/fontNames';
import type { StandardFamily } from '../../../core/pdfFonts/standardFonts';
import type { SearchMatch } from '../../../core/search/findInPage';
import { type MatchPart, partOfMatch } from '../../../core/search/partOfMatch';
import type { TextPlace } from '../../../core/search/prepare';
import type { EditFlaws } from '../../../core/text/edits/editFlaws';
import { makeEdit } from '../../../core/text/edits/makeEdit';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { WrittenLine } from '../../../core/text/edits/writtenLines';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { wordsRead } from '../../../core/text/scans/wordsLeft';
import { t } from '../../i18n';
import { oncePerIndex } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { askReader } from './askReader';
import { tellTrouble } from './pageTrouble';
import { pageViewFor } from './pageView';
import { tryOut } from './previews';

export { editOf, isNoop, makeEdit } from '../../../core/text/edits/makeEdit';

/** A page that can't be read has none, and the status bar says so. */
export const pageTextBlocks = oncePerIndex(readBlocks);

async function readBlocks(source: DocumentSource, pageIndex: number): Promise<readonly TextBlock[]> {
  try {
    const found = await askReader(source, pageIndex, (ask, page) => ask('blocks', page));
    const [first] = found;
    // The text is about to be edited.
    if (first)
      tryOut(
        { pageIndex, objectEdits: [], textEdits: [makeEdit(first, undefined, { text: `${first.flowText}.` })] },
        source,
      );
    return found;
  } catch (error) {
    tellTrouble(error, source.id, pageIndex, page => t('Le texte de la page {page} ne peut pas être lu.', { page }));
    return [];
  }
}

const boxes = new WeakMap<TextEdit, Promise<Rect | null>>();
const knownBoxes = new WeakMap<TextEdit, Rect>();

/** Where the block will stand, in page space; null when the edit no longer applies to the page. */
export function editBox(source: DocumentSource, pageIndex: number, edit: TextEdit): Promise<Rect | null> {
  const known = boxes.get(edit);
  if (known) return known;
  const box = askReader(source, pageIndex, (ask, page) => ask('box', page, edit)).catch(() => null);
  boxes.set(edit, box);
  void box.then(found => found && knownBoxes.set(edit, found));
  return box;
}

/** For who can't wait: nothing while nobody has asked for it, or the answer isn't there yet. */
export const knownEditBox = (edit: TextEdit) => knownBoxes.get(edit);

/** Whoever knows it by other means saves the question. */
export function tellEditBox(edit: TextEdit, box: Rect) {
  boxes.set(edit, Promise.resolve(box));
  knownBoxes.set(edit, box);
}

/** The lines that its paragraph will have; null when the edit no longer applies to the page. */
export const editedLines = (
  source: DocumentSource,
  pageIndex: number,
  edit: TextEdit,
): Promise<readonly WrittenLine[] | null> => askReader(source, pageIndex, (ask, page) => ask('lines', page, edit));

/** What won't come out right of the page's corrected paragraphs. */
export const editFlaws = (
  source: DocumentSource,
  { pageIndex, textEdits, size }: Pick<PageRef, 'pageIndex' | 'textEdits' | 'size'>,
): Promise<readonly EditFlaws[]> =>
  textEdits.length
    ? askReader(source, pageIndex, (ask, page) => ask('flaws', page, textEdits, size?.view))
    : Promise.resolve([]);

/**
 * The zones that cover the page's own letters which a selection on the screen means, in page space. Where its text is
 * edited, these are the letters of its preview.
 */
export const selectionZones = (source: DocumentSource, page: PageRef, quads: readonly Rect[]) =>
  askReader(source, page.pageIndex, (ask, name) => ask('zones', name, contentEdits(page), quads));

/** A search often asks once, and reads nothing that an edit could use. */
const AFTER_HITS_MS = 4000;

const askHits = (source: DocumentSource, page: PageRef, hits: readonly (readonly TextPlace[])[], fine = false) =>
  askReader(
    source,
    page.pageIndex,
    (ask, name) => ask('hits', name, contentEdits(page), hits, wordsRead(page), fine),
    AFTER_HITS_MS,
  );

/** The zones of the letters that a search has found, for each hit. On a scan these are where its text says they are. */
export const hitZones = async (...asked: Parameters<typeof askHits>) =>
  (await askHits(...asked)).found.map(({ zones, onPicture }) => [...zones, ...onPicture]);

/** Fine enough to tell lines apart. */
const LINES_DPI = 150;

/** The same, on a scan where its picture shows them: the text of some stands beside the words. */
async function seenZones(...asked: Parameters<typeof askHits>) {
  const { found, lines } = await askHits(...asked);
  if (!lines.length) return found.map(({ zones }) => zones);
  const [source, page] = asked;
  const [{ drawGray }, { shiftToInk }] = await Promise.all([
    import('../drawing/drawGray'),
    import('../../../core/search/shiftToInk'),
  ]);
  // What can't be drawn shows nothing that could stand beside its text.
  const picture = await pageViewFor(page, source)
    .then(view => drawGray(view, { dpi: LINES_DPI }))
    .catch(() => undefined);
  const onInk = (zone: Rect) =>
    picture ? moveRect(zone, shiftToInk(zone, lines, picture.image, picture.toPage)) : zone;
  return found.map(({ zones, onPicture }) => [...zones, ...onPicture.map(onInk)]);
}

/**
 * The zones of each match, or of a part of it. One beside the page's text has its own: those of a comment, or of an answer.
 * Only to be seen, they needn't be `fine`.
 */
export async function zonesOfMatches(
  source: DocumentSource,
  page: PageRef,
  matches: readonly SearchMatch[],
  part: MatchPart = { which: 'all' },
  fine = true,
): Promise<(readonly Rect[])[]> {
  const inText = matches.filter(({ places }) => places);
  const hits = inText.map(match => partOfMatch(match, part));
  const zones = new Map(
    (hits.length ? await seenZones(source, page, hits, fine) : []).map((zones, at) => [inText[at], zones]),
  );
  return matches.map(match => (match.places ? (zones.get(match) ?? []) : match.rects));
}

/** Where letters lie, in page space, that go with a zone though part of them is seen beside it. */
export const strayLetters = (source: DocumentSource, page: PageRef, zone: Rect) =>
  askReader(source, page.pageIndex, (ask, name) => ask('stray', name, contentEdits(page), zone));

/** The words of the page as it is edited now that lie in a zone. */
export const wordsInZone = (source: DocumentSource, page: PageRef, zone: Rect, turn?: Matrix) =>
  askReader(source, page.pageIndex, (ask, name) => ask('wordsInZone', name, contentEdits(page), zone, turn));

/** How its paragraphs lose the words of a zone: see `cutZone` of the core. */
export const zoneCuts = (source: DocumentSource, page: PageRef, zone: Rect) => {
  const moves = page.textEdits.map(({ id, offset: [dx, dy], style }) => [id, [dx, dy - (style?.pushed ?? 0)]] as const);
  return askReader(source, page.pageIndex, (ask, name) => ask('cutZone', name, zone, Object.fromEntries(moves)));
};

/** The `font-family` in which a text of the page is edited: its own font where that is installed, else a close one. */
export function cssFontFor(fontName: string, family: StandardFamily): string {
  const [name = ''] = fontName.replace(/["\\]/g, '').split(/[-,]/);
  return `"${spacedFontName(name)}", "${name}", ${CSS_FAMILY[family]}`;
}
