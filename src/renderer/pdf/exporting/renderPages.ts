import type { Size } from '../../../core/document/geometry';
import type { RenderedPage } from '../../../core/exports/package/renderedPage';
import { t } from '../../../core/i18n';
import type { ColorMode } from '../../../core/images/pixelColors';
import { startDrawer } from '../printing/startDrawer';
import type { ExportSource } from './exportSource';

/** Each takes up to 400 MB for a page. */
const MOST_DRAWERS = 4;
const QUALITY = 0.9;

export interface PagePictures {
  dpi: number;
  colors: ColorMode;
}

/**
 * The pages of a file as JPEG pictures, or as PNG ones in black and white. Several are drawn at once. `pages` are their
 * sizes in points, as they are shown.
 */
export async function renderPages(
  { file, password, onProgress }: Pick<ExportSource, 'file' | 'password' | 'onProgress'>,
  pages: readonly Size[],
  { dpi, colors }: PagePictures,
): Promise<RenderedPage[]> {
  const count = Math.min(MOST_DRAWERS, Math.ceil(navigator.hardwareConcurrency / 2), pages.length);
  const drawers = Array.from({ length: count }, () => startDrawer(() => t('Image de page impossible à créer')));
  const rendered = new Array<RenderedPage>(pages.length);
  const waiting = pages.entries();
  let done = 0;
  try {
    await Promise.all(
      drawers.map(async ({ call }) => {
        await call('open', file, { password });
        for (const [index, { width, height }] of waiting) {
          onProgress(done, pages.length);
          const picture = { width: (width * dpi) / 72, type: 'image/jpeg', quality: QUALITY, colors };
          const { blob } = await call('draw', index, picture);
          rendered[index] = { image: new Uint8Array(await blob.arrayBuffer()), width, height };
          done++;
        }
      }),
    );
    onProgress(pages.length, pages.length);
    return rendered;
  } finally {
    for (const { end } of drawers) end();
  }
}
