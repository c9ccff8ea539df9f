import type { BuildOptions, BuildResult } from '../../core/build/build';
import type { PageRef } from '../../core/document/pageRef';
import type { Question, Reply } from './pageHelp';

/** The files come first, in pieces; the order to build comes last. */
export type ToBuilder =
  | Reply
  | { type: 'piece'; sourceId: string; size: number; offset: number; bytes: Uint8Array }
  | {
      type: 'build';
      pages: readonly PageRef[];
      options: Omit<BuildOptions, 'onStep' | 'pictures'>;
      dictionary: ReadonlyMap<string, string>;
      locale: string;
    };

export type FromBuilder =
  | Question
  | { type: 'step'; text: string }
  | { type: 'built'; result: BuildResult }
  /** An error loses its class on the way: `lockedSourceId` tells one that asks for a password. */
  | { type: 'failed'; error: Error; lockedSourceId?: string };
