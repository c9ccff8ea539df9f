import { isBlankPicture } from '../../core/pages/blankPicture';
import type { Pixels } from '../../core/viewer/pixels/pixels';
import { createAnswerer, type Question } from './workerCalls';

const judge = {
  isBlank: async (pixels: Pixels, width: number, height: number, perMm: number) =>
    isBlankPicture(pixels, width, height, perMm),
};
export type BlankJudge = typeof judge;

const answer = createAnswerer(judge, reply => postMessage(reply));

addEventListener('message', ({ data }: MessageEvent<Question<BlankJudge>>) => void answer(data));
