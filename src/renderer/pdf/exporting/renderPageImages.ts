import { t } from '../../../core/i18n';
import type { CodedTiffPage } from '../../../core/images/tiff/encodeTiff';
import { tiffFile } from '../../../core/images/tiff/encodeTiff';
import { setPixelsPerInch } from '../../../core/pictures/pixelsPerInch';
import { drawAhead } from '../printing/drawAhead';
import { startDrawer } from '../printing/startDrawer';
import { whileReporting } from '../printing/whileReporting';
import { handOver } from '../workers/handOver';
import { workersFor } from '../workers/workersFor';
import { bandsOf, reasonTooLarge } from './images/bands';
import { type CodedBands, joinBands, joinTiffBands } from './images/joinBands';
import type { PictureOptions } from './images/pictureOptions';
import type { ExportWatch } from './inExportWorker';

const MOST_DRAWERS = 4;
/** A worker takes several hundred MB for a page of more pixels. */
const LARGE_PIXELS = 5_000_000;
const MOST_FOR_LARGE = 2;

/**
 * The pages of a finished PDF as picture files, in their order; all in one where that is asked for. The bytes are used up.
 * Of a large page, `done` may be a fraction.
 */
export async function* renderPageImages(
  bytes: Uint8Array,
  options: PictureOptions,
  { signal, onProgress = () => {}, password }: ExportWatch = {},
): AsyncGenerator<Uint8Array<ArrayBuffer>, void> {
  signal?.throwIfAborted();
  const broken = () => t('Image impossible à créer');
  const start = () => startDrawer(broken);
  const first = start();
  const drawers = [first];
  let [done, total] = [0, 1];
  function report() {
    signal?.throwIfAborted();
    onProgress(done, total);
  }
  const opened = async () => {
    const file = await first.call('share', handOver(bytes));
    await first.call('open', file, { password });
    return { file, sizes: await first.call('sizes', options) };
  };

  try {
    const { file, sizes } = await whileReporting(opened(), report);
    total = sizes.length;
    const refusal = reasonTooLarge(sizes, options);
    if (refusal) throw new Error(refusal);
    const bands = sizes.flatMap((size, index) => bandsOf(size, options.format).map(band => ({ index, size, band })));
    const isLarge = sizes.some(({ width, height }) => width * height > LARGE_PIXELS);
    const count = workersFor(bands.length, isLarge ? MOST_FOR_LARGE : MOST_DRAWERS);
    while (drawers.length < count) {
      const further = start();
      drawers.push(further);
      further.call('open', file, { password }).catch(() => {});
    }

    const tiffPages: CodedTiffPage<Blob>[] = [];
    let coded: CodedBands[PictureOptions['format']][] = [];
    const drawn = drawAhead(
      bands.length,
      drawers,
      ({ call }, next) => {
        const { index, band } = bands[next] as (typeof bands)[number];
        return call('band', index, band, options).catch(cause => {
          // The engine and the browser speak English.
          throw new Error(broken(), { cause });
        });
      },
      next => {
        const { index, size, band } = bands[next] as (typeof bands)[number];
        done = index + band.top / size.height;
        report();
      },
    );
    const rest = bands.values();
    for await (const part of drawn) {
      coded.push(part);
      const { size, band } = rest.next().value as (typeof bands)[number];
      if (!band.isLast) continue;
      if (options.format === 'tiff' && options.multipage)
        tiffPages.push(joinTiffBands(size, options, coded as CodedBands['tiff'][]));
      else yield await pictureFile(size, options, coded);
      coded = [];
    }
    done = total;
    report();
    if (options.format === 'tiff' && options.multipage) yield await bytesOf(tiffFile(tiffPages));
  } finally {
    for (const { end } of drawers) end();
  }
}

/** Programs that place a picture go by its resolution, which the browser doesn't write into JPEG files. */
async function pictureFile(...picture: Parameters<typeof joinBands>) {
  const file = await bytesOf(joinBands(...picture));
  setPixelsPerInch(file, picture[1].dpi);
  return file;
}

const bytesOf = async (parts: BlobPart[]) => new Uint8Array(await new Blob(parts).arrayBuffer());
