import type { RenderedPage } from '../../../core/exports/pages/renderedPage';
import type { Size } from '../../../core/geometry/geometry';
import type { ColorMode } from '../../../core/images/pixelColors';
import type { ExportSource } from './exportSource';
import { renderPageImages } from './renderPageImages';

/** Of the largest page: no program shows more of a slide. */
const MOST_PIXELS = 100_000_000;

export interface PagePictures {
  dpi: number;
  colors: ColorMode;
}

/** The pages of a file as JPEG pictures, or as PNG ones in black and white. `pages` are their sizes in points. */
export async function renderPages(
  { file, password, onProgress }: Pick<ExportSource, 'file' | 'password' | 'onProgress'>,
  pages: readonly Size[],
  { dpi, colors }: PagePictures,
): Promise<RenderedPage[]> {
  const largest = pages.reduce((most, { width, height }) => Math.max(most, width * height), 0);
  const options = {
    format: colors === 'bw' ? 'png' : 'jpg',
    dpi: Math.min(dpi, 72 * Math.sqrt(MOST_PIXELS / largest)),
    colors,
  } as const;
  const bytes = new Uint8Array(await file.arrayBuffer());
  const rendered: RenderedPage[] = [];
  for await (const image of renderPageImages(bytes, options, { password, onProgress })) {
    const { width, height } = pages[rendered.length] as Size;
    rendered.push({ image, width, height });
  }
  return rendered;
}
