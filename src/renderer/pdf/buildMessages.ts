import type { BuildOptions, BuildResult } from '../../core/build/build';
import type { Part } from '../../core/build/buildParts';
import type { FilePiece } from './filePieces';
import type { HelpQuestion } from './pageHelp';
import type { Reply } from './workerCalls';

/** The files come first, in pieces; the order to build comes last. */
export type ToBuilder =
  | Reply
  | FilePiece
  /** The page has taken a part. */
  | { type: 'taken' }
  | {
      type: 'build';
      parts: readonly Part[];
      options: Omit<BuildOptions, 'onStep' | 'pictures'>;
      dictionary: ReadonlyMap<string, string>;
      locale: string;
    };

export type FromBuilder =
  | HelpQuestion
  | { type: 'step'; text: string }
  | { type: 'built'; result: BuildResult }
  /** All parts are built. */
  | { type: 'done' }
  /** An error loses its class on the way: `lockedSourceId` tells one that asks for a password. */
  | { type: 'failed'; error: Error; lockedSourceId?: string };
