// Cuts the ink out of a photograph: for millions of pixels the page would stand still.
import { keepInk } from '../../../../core/pictures/keepInk';
import { whitenPaper } from '../../../../core/pictures/whitenPaper';
import { whiteToAlpha } from '../../../../core/pictures/whiteToAlpha';

addEventListener('message', ({ data: picture }: MessageEvent<ImageData>) => {
  const { data } = picture;
  whitenPaper(data, picture);
  whiteToAlpha(data);
  keepInk(data, picture);
  postMessage(picture, { transfer: [data.buffer] });
});
