// What a worker asks of its page, which alone has the fonts of the workstation and the rendering engine.
import type { Pictures } from '../../core/redaction/pictures';
import { type FontSource, type LetterSource, readFontFile, readLetterFiles } from '../../core/systemFonts/systemFonts';
import { createAnswerer, type Question, type Reply } from './workerCalls';

export interface PageHelp {
  font: FontSource;
  letters: LetterSource;
  pagePicture: Pictures['page'];
  imagePicture: Pictures['image'];
}

export type HelpQuestion = Question<PageHelp>;

const NO_PICTURES: Pictures = {
  page: () => Promise.reject(new Error('no pictures here')),
  image: () => Promise.reject(new Error('no pictures here')),
};

/** Answers the questions of a worker. */
export const createHelp = (reply: (reply: Reply) => void, pictures = NO_PICTURES) =>
  createAnswerer<PageHelp>(
    { font: readFontFile, letters: readLetterFiles, pagePicture: pictures.page, imagePicture: pictures.image },
    // The page keeps its fonts.
    answer => reply(answer),
  );
