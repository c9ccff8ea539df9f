// What a worker asks of its page, which alone has the fonts of the workstation and the rendering engine.
import type { NumberPages } from '../../../core/batch/building/fileToBuild';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import {
  type FontSource,
  type LetterSource,
  readFontFile,
  readLetterFiles,
} from '../../../core/systemFonts/systemFonts';
import { createAnswerer, type Question, type Reply } from '../../../shared/workerCalls';

/** Draws what a page shows itself, with the zones black. */
export type DrawPage = (page: PageRef, zones: readonly Rect[]) => Promise<ImageBitmap>;

export interface PageHelp {
  font: FontSource;
  letters: LetterSource;
  pagePicture: DrawPage;
  numberPages: NumberPages;
}

export type HelpQuestion = Question<PageHelp>;

const drawNoPage: DrawPage = () => Promise.reject(new Error('no page can be drawn here'));

/** Answers the questions of a worker. */
export const createHelp = (
  reply: (reply: Reply, transfer?: Transferable[]) => void,
  pagePicture = drawNoPage,
  numberPages: NumberPages = async () => 0,
) =>
  createAnswerer<PageHelp>(
    { font: readFontFile, letters: readLetterFiles, pagePicture, numberPages },
    // The page keeps its fonts.
    answer => reply(answer, answer.value instanceof ImageBitmap ? [answer.value] : []),
  );
