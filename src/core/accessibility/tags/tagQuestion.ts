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

type ListedTag = Omit<TagNode, 'path' | 'kids'> & { level: number };
export type ListedTree = [Omit<TagTree, 'kids'> & { isTagged: boolean }, ...ListedTag[]];

export function listTree({ kids, roleMap }: TagTree): ListedTree {
  const tags = Array.from(
    walkNodes(kids ?? []),
    ({ path, kids, ...tag }): ListedTag => ({ ...tag, level: path.length }),
  );
  return [{ isTagged: !!kids, roleMap }, ...tags];
}

export function growTree([{ isTagged, roleMap }, ...tags]: ListedTree): TagTree {
  const kids: TagNode[] = [];
  /** The last one of each level. */
  const line: TagNode[] = [];
  for (const { level, ...tag } of tags) {
    const parent = line[level - 2];
    const siblings = parent?.kids ?? kids;
    const node: TagNode = { ...tag, path: [...(parent?.path ?? []), siblings.length], kids: [] };
    siblings.push(node);
    line[level - 1] = node;
  }
  return { kids: isTagged ? kids : null, roleMap };
}
