import { growTree, type ListedTree } from '../../../../core/accessibility/tags/tagQuestion';
import type { TagTree } from '../../../../core/accessibility/tags/tagTree';
import { unpackList } from '../../../../shared/packedList';
import { nextTask } from '../../../pdf/workers/nextTask';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { type ContentSpans, contentSpans } from './tagLines';

/** The tags of one state of the document, as a save would write them. */
export interface TagReading {
  tree: TagTree;
  spans: ContentSpans;
  revision: object;
}

/** The tags that a build tells of. */
export const unpackTags = async (tree: readonly Uint8Array[], revision: object) =>
  readingOf((await unpackList(tree, nextTask)) as ListedTree, revision);

/** Of tens of thousands, each part takes as long as a page may be held up. */
async function readingOf(listed: ListedTree, revision: object): Promise<TagReading> {
  await nextTask();
  const tree = growTree(listed);
  await nextTask();
  return { tree, spans: contentSpans(tree.kids ?? []), revision };
}

export async function readTags(app: AppWindow, signal?: AbortSignal): Promise<TagReading> {
  const { revision } = app.get(documentState);
  const listed = await app.doc.askTags({ kind: 'tree' }, undefined, signal);
  return readingOf(listed as ListedTree, revision);
}
