import { t } from '../../../core/i18n';
import type { Thumbnail } from '../../../core/thumbnails/thumbnail';
import { drawAhead } from '../printing/drawAhead';
import { startDrawer } from '../printing/startDrawer';
import { handOver } from '../workers/handOver';
import { workersFor } from '../workers/workersFor';

const SIZE = { dpi: 14, mostPixels: 500_000 };
const MOST_DRAWERS = 4;
/** To start another drawer takes as long as to draw so many. */
const PAGES_EACH = 20;

/** Small pictures of the pages of a finished PDF, as they are seen. Nothing for a page that can't be drawn. The bytes are used up. */
export async function drawThumbnails(
  pdf: Uint8Array,
  onProgress: (done: number, total: number) => void,
): Promise<(Thumbnail | undefined)[]> {
  const start = () => startDrawer(() => t('Image impossible à créer'));
  const first = start();
  const drawers = [first];
  try {
    const file = await first.call('share', handOver(pdf));
    await first.call('open', file);
    const sizes = await first.call('sizes', SIZE);
    while (drawers.length < workersFor(Math.ceil(sizes.length / PAGES_EACH), MOST_DRAWERS)) {
      const further = start();
      drawers.push(further);
      further.call('open', file).catch(() => {});
    }
    const draw = async ({ call }: typeof first, index: number) => {
      const { width, height } = sizes[index] as (typeof sizes)[number];
      const options = { format: 'jpg', ...SIZE, quality: 0.75 } as const;
      const drawn = await call('band', index, { top: 0, rows: height, isLast: true }, options).catch(() => undefined);
      return drawn instanceof Blob ? { width, height, jpeg: new Uint8Array(await drawn.arrayBuffer()) } : undefined;
    };
    const thumbnails: (Thumbnail | undefined)[] = [];
    const report = (done: number) => onProgress(done, sizes.length);
    for await (const thumbnail of drawAhead(sizes.length, drawers, draw, report)) thumbnails.push(thumbnail);
    return thumbnails;
  } finally {
    for (const { end } of drawers) end();
  }
}
