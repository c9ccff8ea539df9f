// What the worker of edited pages answers. A page is named as it was handed over.
import type { Rect } from '../../../core/document/geometry';
import type { TextBlock } from '../../../core/text/textBlocks';
import type { FilePiece } from '../filePieces';
import type { HelpQuestion } from '../pageHelp';
import type { Question, Reply } from '../workerCalls';

export interface PageReader {
  blocks(page: string): Promise<readonly TextBlock[]>;
  /** Where the page's own letters lie that a selection on the screen means. */
  zones(page: string, quads: readonly Rect[]): Promise<readonly Rect[]>;
  forget(page: string): Promise<void>;
}

export type ToReader = FilePiece | Question<PageReader> | Reply;
export type FromReader = HelpQuestion | Reply;
