// What a search has found becomes comments or redaction zones.
import { type MarkKind, textMark } from '../../../core/comments/textMarks';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { addAnnotation } from '../../../core/opening/pageEdits';
import { redactMatches } from '../../../core/redaction/redactMatches';
import type { MatchPart } from '../../../core/search/partOfMatch';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { numberOf } from '../../pdf/drawing/numberOf';
import { zonesOfMatches } from '../../pdf/editing/pageEditing';
import type { SearchResult } from '../../pdf/reading/search';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { authorState } from '../comments/author';
import { inAuthorColor } from '../comments/commentPrefs';
import { endHiding, mayComment } from '../comments/comments';
import { documentState, sourceLookup } from '../document/document';
import { setNotice, setStatus } from '../frame/status';
import { mayRedact } from '../redaction/redaction';

/**
 * Ties a result to the page as the document has it now, not to the copy that the search kept in
 * `result.page`. An entry may have no rectangles: it still counts as placed, so whoever uses the
 * list has to look at `rects.length` before speaking of a mark.
 */
interface Placed {
  result: SearchResult;
  page: PageRef;
  /** Exactly on its letters. */
  rects: readonly Rect[];
}

/** Since the search, its text may have moved. */
const isSame = (page: PageRef, before: PageRef | undefined) =>
  !before ||
  (page.sourceId === before.sourceId &&
    page.textEdits === before.textEdits &&
    page.objectEdits === before.objectEdits &&
    String(page.objects.map(numberOf)) === String(before.objects.map(numberOf)) &&
    page.ocrWords === before.ocrWords);

/** Finds the letters of the results. Those on pages that have changed meanwhile are left out. */
async function placeResults(
  app: ActionWindow,
  results: readonly SearchResult[],
  part?: MatchPart,
  fine?: boolean,
): Promise<Placed[]> {
  const { pages } = app.get(documentState);
  const byPage = groupBy(results, ({ pageId }) => pageId);
  const onPage = app.track(t('Repérage des lettres'));
  const placed: Placed[] = [];
  let done = 0;
  // Going through the document's pages rather than the results drops those whose page has been
  // removed, and puts the rest in page order, whatever order they were passed in.
  for (const page of pages) {
    const own = (byPage.get(page.id) ?? []).filter(result => isSame(page, result.page));
    const source = app.get(sourceLookup)(page.sourceId);
    if (!own.length || !source) continue;
    // Tells how many pages were finished before this one: with results on three pages, 0, 1 and 2
    // of 3. Pages skipped above don't advance the count.
    onPage(done++, byPage.size);
    const zones = await zonesOfMatches(source, page, own, part, fine);
    // `zones` is matched to `own` by position, so both must keep the same order. A result without
    // a zone gets an empty list instead of being dropped, or it would be reported as lying on a
    // changed page.
    for (const [index, result] of own.entries()) placed.push({ result, page, rects: zones[index] ?? [] });
  }
  return placed;
}

/** One step of undo. */
export async function redactResults(app: AppWindow, results: readonly SearchResult[], part?: MatchPart) {
  if (!mayRedact(app)) return;
  await app.run(t('marquage des occurrences'), async inner => {
    const placed = await placeResults(inner, results, part);
    // Each page's call works on the list that the previous one returned, so a single update
    // carries all pages. Results and rectangles go in as two lists of equal length, paired by
    // position.
    inner.doc.update(pages =>
      Array.from(groupBy(placed, ({ page }) => page.id)).reduce(
        (marked, [id, own]) =>
          redactMatches(
            marked,
            id,
            own.map(({ result }) => result),
            own.map(({ rects }) => rects),
          ),
        pages,
      ),
    );
    // Of five results, one on a changed page and one without rectangles, this counts three and the
    // message on missing ones counts one: the result without rectangles appears in neither.
    const marked = t(
      '{length} occurrence(s) marquée(s) pour le caviardage : elles seront noircies définitivement à l’enregistrement.',
      { length: placed.filter(({ rects }) => rects.length > 0).length },
    );
    tell(inner, marked, results.length - placed.length);
  });
}

/** Of the page, at which the text reads upright. */
function turnOf({ places = [] }: SearchResult) {
  const [a = 1, b = 0] = places[0]?.item.transform ?? [];
  // The direction of the text's baseline, rounded to quarter turns, so slightly slanted text
  // counts as straight. For a = 0 and b = -1 the angle gives -1; adding 4 makes it 3, hence 270.
  // Without a transform, the defaults give 0, hence undefined.
  const quarters = (Math.round(Math.atan2(b, a) / (Math.PI / 2)) + 4) % 4;
  return ([undefined, 90, 180, 270] as const)[quarters];
}

/** One step of undo. */
export async function annotateResults(app: AppWindow, results: readonly SearchResult[], kind: MarkKind) {
  if (!mayComment(app)) return;
  await app.run(t('marquage des occurrences'), async inner => {
    const placed = await placeResults(inner, results, undefined, false);
    const { author } = inner.get(authorState);
    // Results without rectangles get no comment, so `comments.length` below is the number really
    // added.
    const comments = placed
      .filter(({ rects }) => rects.length > 0)
      .map(({ result, page, rects }) => {
        const mark = textMark(author, kind, { lines: rects, rotation: turnOf(result) }, result.excerpt.match);
        return { pageId: page.id, comment: inAuthorColor(mark, author) };
      });
    inner.doc.update(pages =>
      comments.reduce((marked, { pageId, comment }) => addAnnotation(marked, pageId, comment), pages),
    );
    endHiding(inner);
    const x = { highlight: t('surlignée(s)'), underline: t('soulignée(s)'), strikeout: t('barrée(s)') }[kind];
    const marked = t('{length} occurrence(s) {x} (Ctrl+Z pour annuler).', { length: comments.length, x });
    tell(inner, marked, results.length - placed.length);
  });
}

/**
 * `missing` counts the results that were not placed. With none, a status is enough; otherwise one
 * notice carries both sentences, the missing ones first.
 */
function tell(app: AppWindow, marked: string, missing: number) {
  if (!missing) return setStatus(app, marked);
  const left = t(
    '{missing} {missing|occurrence non marquée : sa|occurrences non marquées : leur} page a changé depuis la recherche.',
    { missing },
  );
  setNotice(app, `${left} — ${marked}`);
}
