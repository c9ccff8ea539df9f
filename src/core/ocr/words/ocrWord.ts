import type { Rect } from '../../document/geometry';

/** A word recognised on the picture of a page. */
export interface OcrWord {
  text: string;
  /** In page space. */
  rect: Rect;
  /** From 0 to 100. */
  confidence?: number;
}

/** What stands for a word that could not be read. */
export const UNREADABLE = '~';

const SURE_CONFIDENCE = 80;

/** Whether a word is offered for checking. */
export const isDoubtful = ({ confidence = 100 }: OcrWord) => confidence < SURE_CONFIDENCE;
