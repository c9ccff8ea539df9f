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

/** Each tag stands after its parent, without its kids. */
export type ListedTree = [Omit<TagTree, 'kids'> & { isTagged: boolean }, ...TagNode[]];

export const listTree = ({ kids, roleMap }: TagTree): ListedTree => [
  { isTagged: !!kids, roleMap },
  ...Array.from(walkNodes(kids ?? []), node => ({ ...node, kids: [] })),
];

/** Puts the tags into each other as they are: to copy tens of thousands would hold up the page. */
export function growTree([{ isTagged, roleMap }, ...tags]: ListedTree): TagTree {
  const kids: TagNode[] = [];
  /** The last one of each level. */
  const line: TagNode[] = [];
  for (const tag of tags) {
    const level = tag.path.length;
    line[level] = tag;
    (line[level - 1]?.kids ?? kids).push(tag);
  }
  return { kids: isTagged ? kids : null, roleMap };
}
