import { keepInk } from '../../../../core/pictures/keepInk';
import { whitenPaper } from '../../../../core/pictures/whitenPaper';
import { whiteToAlpha } from '../../../../core/pictures/whiteToAlpha';
import { handOver } from '../../../pdf/workers/handOver';

/** Cuts the ink out of a photograph. It runs in a worker: for millions of pixels the page would stand still. */
export async function inkOf({ data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>) {
  whitenPaper(data, { width, height });
  whiteToAlpha(data);
  keepInk(data, { width, height });
  return handOver({ data, width, height });
}
