import { growTree, type ListedTree } from '../../../../core/accessibility/tags/tagQuestion';
import type { TagTree } from '../../../../core/accessibility/tags/tagTree';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** The tags of one state of the document, as a save would write them. */
export interface TagReading {
  tree: TagTree;
  revision: object;
}

export async function readTags(app: AppWindow, signal?: AbortSignal): Promise<TagReading> {
  const { revision } = app.get(documentState);
  const listed = await app.doc.askTags({ kind: 'tree' }, undefined, signal);
  return { tree: growTree(listed as ListedTree), revision };
}
