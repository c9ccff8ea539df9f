import { growTree, type ListedTree } from '../../../../core/accessibility/tags/tagQuestion';
import type { TagTree } from '../../../../core/accessibility/tags/tagTree';
import { unpackList } from '../../../../shared/packedList';
import { nextTask } from '../../../pdf/workers/nextTask';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** The tags of one state of the document, as a save would write them. */
export interface TagReading {
  tree: TagTree;
  revision: object;
}

/** Those that a build tells of. */
export const unpackTags = async (tree: readonly Uint8Array[]) =>
  growTree((await unpackList(tree, nextTask)) as ListedTree);

export async function readTags(app: AppWindow, signal?: AbortSignal): Promise<TagReading> {
  const { revision } = app.get(documentState);
  const listed = await app.doc.askTags({ kind: 'tree' }, undefined, signal);
  return { tree: growTree(listed as ListedTree), revision };
}
