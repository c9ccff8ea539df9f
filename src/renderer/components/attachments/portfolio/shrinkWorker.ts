import { createAnswerer, type Question } from '../../../../shared/workerCalls';

const shrinker = {
  async shrink(file: Blob, resizeWidth: number, resizeHeight: number) {
    const bitmap = await createImageBitmap(file, { resizeWidth, resizeHeight, resizeQuality: 'medium' });
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
    canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
    return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
  },
};
export type Shrinker = typeof shrinker;

const answer = createAnswerer(shrinker, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<Shrinker>>) => void answer(data));
