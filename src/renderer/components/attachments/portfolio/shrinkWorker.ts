import { createAnswerer, type Question } from '../../../../shared/workerCalls';
import { drawPicture } from '../../../pdf/pictures/canvas';

const shrinker = {
  async shrink(file: Blob, mostPixels: number) {
    const canvas = await drawPicture(new Uint8Array(await file.arrayBuffer()), mostPixels);
    return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
  },
};
export type Shrinker = typeof shrinker;

const answer = createAnswerer(shrinker, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<Shrinker>>) => void answer(data));
