import type { PageRef } from '../../core/document/pageRef';
import type { DocumentSource } from './source';

export async function blankPages(
  _pages: readonly PageRef[],
  _source: (id: string) => DocumentSource | undefined,
  _signal?: AbortSignal,
): Promise<number[]> {
  return [];
}
