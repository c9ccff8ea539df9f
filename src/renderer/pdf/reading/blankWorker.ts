import { isBlankPicture } from '../../../core/pages/blankPicture';
import type { Pixels } from '../../../core/viewer/pixels/pixels';
import { createAnswerer, type Question } from '../../../shared/workerCalls';

const judge = {
  /** The picture comes in strips, from its top down. */
  async isBlank(strips: readonly Pixels[], width: number, height: number, perMm: number) {
    const pixels = new Uint8ClampedArray(4 * width * height);
    let offset = 0;
    for (const strip of strips) {
      pixels.set(strip, offset);
      offset += strip.length;
    }
    return isBlankPicture(pixels, width, height, perMm);
  },
};
export type BlankJudge = typeof judge;

const answer = createAnswerer(judge, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<BlankJudge>>) => void answer(data));
