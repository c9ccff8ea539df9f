/*
 * Draws the regions of a PDF that its figures cover, with several drawers at work on different
 * pages. The figures are grouped by page, the first drawer takes in the file and all of them open
 * it, then `drawAhead` gives out the pages and the previews are yielded singly. The drawers end
 * with the generator, however that comes about.
 */
import type { TaggedFigure } from '../../../core/structure/readStructure';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { drawAhead } from '../printing/drawAhead';
import { startDrawer } from '../printing/startDrawer';
import { handOver } from '../workers/handOver';
import { workersFor } from '../workers/workersFor';

const DPI = 108;
const LARGEST = { width: 192, height: 144 };
const MOST_DRAWERS = 3;

/** Small pictures of what the figures of a PDF show, page by page. The bytes are used up. */
export async function* figurePreviews(
  pdf: Uint8Array,
  figures: readonly TaggedFigure[],
  signal: AbortSignal,
): AsyncGenerator<{ figure: TaggedFigure; preview: Blob }, void> {
  const pages = [...groupBy(figures, ({ page }) => page)];
  const start = () => startDrawer(() => t('Rendu de page impossible'));
  const drawers = Array.from({ length: workersFor(pages.length, MOST_DRAWERS) }, start);
  // Undefined when there are no drawers; the generator then ends without a preview.
  const [first] = drawers;
  try {
    const file = await first?.call('share', handOver(pdf));
    if (!file) return;
    // Not waited for. The empty `catch` keeps a failed opening from becoming an unhandled
    // rejection.
    for (const { call } of drawers) call('open', file).catch(() => {});
    const draw = async ({ call }: (typeof drawers)[number], next: number) => {
      const [page, drawn] = pages[next] as (typeof pages)[number];
      const boxes = drawn.map(({ bbox }) => bbox);
      // A page that can't be drawn has no previews.
      const previews = await call('parts', page, boxes, DPI, LARGEST).catch(() => []);
      return drawn.flatMap((figure, rank) => {
        // Previews come in the order of `boxes`, so the rank finds the figure. One without a
        // preview is skipped.
        const preview = previews[rank];
        return preview ? { figure, preview } : [];
      });
    };
    for await (const previews of drawAhead(pages.length, drawers, draw, () => signal.throwIfAborted())) yield* previews;
  } finally {
    // Reached as well after an abort, or when the caller leaves its loop early.
    for (const { end } of drawers) end();
  }
}
