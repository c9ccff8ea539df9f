// What the panel of tags asks about the document as it would be written, and how the answers reach it: in lists whose
// entries are read a few at a time, since a long document has tens of thousands of elements.
import { type TagNode, type TagSearch, type TagTree, walkNodes } from './tagTree';

export type TagQuestion =
  | { kind: 'tree' }
  /** How the text looks under each number. */
  | { kind: 'styles' }
  | { kind: 'search'; what: TagSearch }
  /** Where the first page shows what its numbers mark. */
  | { kind: 'places' };

/** What is said of the tree, then its nodes without their kids, each before those in it. */
export type ListedTree = [Omit<TagTree, 'kids'> & { isTagged: boolean }, ...TagNode[]];

export const listTree = ({ kids, roleMap }: TagTree): ListedTree => [
  { isTagged: !!kids, roleMap },
  ...Array.from(walkNodes(kids ?? []), node => ({ ...node, kids: [] })),
];

/** Of the nodes in the list: to copy tens of thousands would hold up a page. */
export function growTree(listed: ListedTree): TagTree {
  const [{ isTagged, roleMap }] = listed;
  const kids: TagNode[] = [];
  /** The last one of each level. */
  const line: TagNode[] = [];
  for (let at = 1; at < listed.length; at++) {
    const node = listed[at] as TagNode;
    const level = node.path.length;
    (line[level - 2]?.kids ?? kids).push(node);
    line[level - 1] = node;
  }
  return { kids: isTagged ? kids : null, roleMap };
}
