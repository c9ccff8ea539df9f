import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { drawBitmap, drawPicture } from './canvas';
import { readReducedJpeg } from './readReducedJpeg';

const shrinker = {
  async shrink(file: Blob, mostPixels: number) {
    const bytes = new Uint8Array(await file.arrayBuffer());
    const photograph = await readReducedJpeg(bytes, mostPixels);
    const canvas = photograph ? drawBitmap(photograph, mostPixels) : await drawPicture(bytes, mostPixels);
    return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
  },
};
export type Shrinker = typeof shrinker;

const answer = createAnswerer(shrinker, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<Shrinker>>) => void answer(data));
