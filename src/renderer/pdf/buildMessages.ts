import type { BuildOptions, BuildResult } from '../../core/build/build';
import type { PageRef } from '../../core/document/pageRef';

/** The files come first, in pieces; the order to build comes last. */
export type ToBuilder =
  | { type: 'piece'; sourceId: string; size: number; offset: number; bytes: Uint8Array }
  | {
      type: 'build';
      pages: readonly PageRef[];
      options: Omit<BuildOptions, 'onStep'>;
      dictionary: ReadonlyMap<string, string>;
      locale: string;
    };

export type FromBuilder =
  | { type: 'step'; text: string }
  | { type: 'built'; result: BuildResult }
  /** An error loses its class on the way: `lockedSourceId` tells one that asks for a password. */
  | { type: 'failed'; error: Error; lockedSourceId?: string };
