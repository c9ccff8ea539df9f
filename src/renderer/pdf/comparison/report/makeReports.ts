/*
 * Makes the two comparison reports, with workers that draw the pages of both files and one more
 * that keeps what was drawn and writes the report. Both functions wait until the files are open
 * and copying from the reference is allowed, pass each result on in page order, end the drawing
 * workers and then ask for the bytes. The parts must be handed over before that last call, as the
 * writer builds the report from what it has kept. `finally` ends all workers when something throws
 * on the way.
 */
import type { CompareOutcome } from '../../../../core/comparison/difference';
import { type DifferencedResult, shownPairs } from '../../../../core/comparison/report/differencedReport';
import { countPlaces, type PlaceCompared, type VisualResult } from '../../../../core/comparison/report/visualReport';
import type { VisualOptions } from '../../../../core/comparison/visual/precision';
import type { Protection } from '../../../../core/protection/saveProtected';
import { t } from '../../../i18n';
import { drawAhead } from '../../printing/drawAhead';
import { whileReporting } from '../../printing/whileReporting';
import type { ComparedFile, PageCovers, PagesToDraw } from './pageComparer';
import { startComparers, startWriter } from './startWorkers';

/** Pixels per point, of the pages beside each other. */
const SCALE = 1.5;

interface Making {
  /** Called before each page, and regularly in between. What it throws ends the work. */
  onPage(done: number, total: number): void;
  /** The report shows pages of protected files. */
  protection: Protection | undefined;
  /** What the document has marked for redaction, for two pages that stand beside each other. */
  coversOn?: ((document: number | null, reference: number | null) => PageCovers) | undefined;
}

/** Fails when its author does not let others copy what it shows. */
async function requireCopies({ call }: ReturnType<typeof startWriter>, file: ComparedFile, name: string) {
  if (!(await call('mayCopy', file)))
    throw new Error(t('L’auteur de « {name} » interdit la copie de son contenu.', { name }));
}

/** The reference comes first. Pages are compared with those at the same place. */
export async function makeVisualReport(
  files: readonly [reference: ComparedFile, document: ComparedFile],
  names: VisualResult['names'],
  options: VisualOptions,
  { onPage, protection, coversOn, pageCount }: Making & { pageCount: number },
) {
  const writer = startWriter();
  const drawing = startComparers(files, pageCount);
  try {
    const ready = Promise.all([
      drawing.opened,
      writer.call('equalPages', files, options.ignoreComments),
      requireCopies(writer, files[0], names.reference),
    ]);
    // Each drawing worker opens both files and answers with the same counts, so the first answer
    // is enough.
    const [[counts = []], same] = await whileReporting(ready, () => onPage(0, pageCount));
    const [reference = 0, document = 0] = counts;
    const total = Math.max(reference, document);
    // With `showIdentical` the set stays empty, so equal pages are drawn too: the report then
    // shows their pictures.
    const isEqual = new Set(options.showIdentical ? [] : same);
    const drawn = Array.from({ length: total }, (_, index) => index).filter(index => !isEqual.has(index));

    const places: PlaceCompared[] = [];
    const take = (place: PlaceCompared) => {
      // Only the status stays here, for the counts at the end. The pictures go to the writer.
      places.push({ status: place.status });
      writer.keep(place);
    };
    // `places.length` is the rank of the next page, as `take` adds one entry for each. Of 5 pages
    // with 1 and 3 drawn, this fills in 0 before 1, 2 before 3, and 4 after the loop.
    const takeEqual = (until: number) => {
      while (places.length < until) take({ status: 'identical' });
    };
    const results = drawAhead(
      drawn.length,
      drawing.comparers,
      ({ call }, rank) => {
        const index = drawn[rank] as number;
        // Null past the end of the shorter file: with 3 reference pages and 5 in the document,
        // rank 4 gives [null, 4]. `compare` takes the reference first, `coversOn` the document.
        const [other, shown] = [index < reference ? index : null, index < document ? index : null];
        return call('compare', [other, shown], options, coversOn?.(shown, other));
      },
      rank => onPage(drawn[rank] ?? total, total),
    );
    let rank = 0;
    for await (const place of results) {
      // Counts on results that come in the order of `drawn`; otherwise places would get the wrong
      // rank.
      takeEqual(drawn[rank++] as number);
      take(place);
    }
    takeEqual(total);
    drawing.end();
    const written = writer.call(
      'writeVisual',
      { names, pageCount: { reference, document }, options, isMarked: !!coversOn },
      protection,
    );
    return { bytes: await whileReporting(written, () => onPage(total, total)), counts: countPlaces(places) };
  } finally {
    drawing.end();
    writer.end();
  }
}

/** The older version comes first. */
export async function makeDifferencedReport(
  files: readonly [older: ComparedFile, newer: ComparedFile],
  outcome: CompareOutcome,
  names: DifferencedResult['names'],
  title: string,
  { onPage, protection, coversOn }: Making,
) {
  const writer = startWriter();
  const pairs = shownPairs(outcome);
  const drawing = startComparers(files, pairs.length);
  try {
    // When the open document is the older version, the newer one is the reference, and its file is
    // the one asked about copying.
    const reference = outcome.options.openIsOld ? 'newer' : 'older';
    const allowed = requireCopies(writer, files[reference === 'older' ? 0 : 1], names[reference]);
    await whileReporting(Promise.all([drawing.opened, allowed]), () => onPage(0, pairs.length));
    const results = drawAhead(
      pairs.length,
      drawing.comparers,
      ({ call }, rank) => {
        const { older = null, newer = null } = pairs[rank] ?? {};
        // `coversOn` wants the page of the open document first, whichever version that is.
        const covers = reference === 'older' ? coversOn?.(newer, older) : coversOn?.(older, newer);
        return call('draw', [older, newer] satisfies PagesToDraw, SCALE, covers);
      },
      rank => onPage(rank, pairs.length),
    );
    // The parts carry no rank, so their order alone ties them to `pairs`.
    for await (const [older, newer] of results) writer.keep({ older, newer });
    drawing.end();
    const written = writer.call('writeDifferenced', { outcome, names }, title, protection);
    return { bytes: await whileReporting(written, () => onPage(pairs.length, pairs.length)), shown: pairs.length };
  } finally {
    drawing.end();
    writer.end();
  }
}
