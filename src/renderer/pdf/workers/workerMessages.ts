// What pages and their workers tell each other.
import type { Language } from '../../../core/i18n';
import type { FontSource, LetterSource } from '../../../core/systemFonts/systemFonts';
import type { createCaller, Functions, Question, Reply } from '../../../shared/workerCalls';
import type { FilePiece } from './filePieces';

export type Call<Asked extends Functions<Asked>> = ReturnType<typeof createCaller<Asked>>['call'];

/** What every worker asks of its page, which alone has the fonts of the workstation. */
export interface PageFonts {
  font: FontSource;
  letters: LetterSource;
}

/** What a worker has of its page. `Page` are the functions that this one answers for it alone. */
export interface PageSide<Page extends Functions<Page> = Record<never, never>> {
  ask: Call<Page>;
  /** Those that the page has sent, by their names. */
  files: Map<string, Uint8Array>;
}

// biome-ignore lint/suspicious/noExplicitAny: any function can be called
export type AnyFunctions = Record<string, (...values: any[]) => Promise<unknown>>;

/** An error loses its class on its way: `locked` tells one that asks for the password of a source. */
export type WorkerReply = Reply & { locked?: { name: string; sourceId: string } | undefined };

export type ToWorker = ({ type: 'speak' } & Language) | FilePiece | Question<AnyFunctions> | Reply;

export type FromWorker = Question<AnyFunctions> | WorkerReply | { type: 'broken'; error: Error };
