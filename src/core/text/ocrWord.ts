import type { Rect } from '../geometry/geometry';

/** A word recognised on the picture of a page. */
export interface OcrWord {
  /** Empty for one that stays out of the text until the user has said what it is. */
  text: string;
  /** What was read where that is too unsure to be the text. */
  reading?: string;
  /** In page space. */
  rect: Rect;
  /** From 0 to 100. */
  confidence?: number;
}

/** What stands for a word that could not be read. */
export const UNREADABLE = '~';

export const SURE_CONFIDENCE = 80;

export const isInText = ({ text }: OcrWord) => text !== '';

/** What the user is asked about. */
export const readingOf = ({ text, reading = text }: OcrWord) => reading;

/** Whether a word is offered for checking. */
export const isDoubtful = ({ confidence = 100 }: OcrWord) => confidence < SURE_CONFIDENCE;
