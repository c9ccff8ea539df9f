// The structure tree of a document as the panel of tags shows it, and what can be asked of it. All of it is plain data,
// which crosses between a page and its workers.

/** The rank of the element among those of its parent, for each level from the root down. */
export type TagPath = readonly number[];

export interface TagTree {
  /** Null for a document without a structure. */
  kids: TagNode[] | null;
  roleMap: Record<string, string>;
}

export interface TagContent {
  /** From 0. */
  page: number;
  mcid: number;
}

export interface TagNode {
  path: TagPath;
  /** As it is written; "?" without one. */
  role: string;
  /** What it stands for. */
  standard: string;
  classes: string[];
  /** The element's own content, without that of its kids. */
  content: TagContent[];
  /** From 0, where it says so itself: of one without content, such as that of a link or of a picture. */
  page?: number;
  /** How many annotations, fields and drawings it names. */
  objects: number;
  kids: TagNode[];
  alt?: string;
  actualText?: string;
  expansion?: string;
  lang?: string;
  title?: string;
  table?: TableAttributes;
  /** The id of the reading zone of which it was made. */
  zone?: string;
}

export interface TableAttributes {
  scope?: 'Row' | 'Column' | 'Both';
  rowSpan?: number;
  colSpan?: number;
  headers?: readonly string[];
  summary?: string;
}

export interface ArtifactKind {
  /** Such as "Pagination". */
  type?: string;
  /** Of an artifact of pagination. */
  attached?: readonly string[];
}

export interface TagProperties {
  role?: string;
  classes?: readonly string[];
  table?: TableAttributes;
  // An empty text takes the entry away.
  alt?: string;
  actualText?: string;
  expansion?: string;
  lang?: string;
  title?: string;
}

export interface AnnotationTagging {
  fieldsOnly?: boolean;
  prefix?: string;
  suffix?: string;
}

/** One change of the tree. */
export type TagEdit =
  | { kind: 'root' }
  | { kind: 'add'; parent: TagPath; role: string }
  | { kind: 'move'; from: TagPath; toParent: TagPath; at?: number }
  | { kind: 'remove'; path: TagPath }
  | { kind: 'removeEmpty' }
  | { kind: 'properties'; path: TagPath; properties: TagProperties }
  | { kind: 'artifact'; path: TagPath; as: ArtifactKind }
  | { kind: 'merge'; paths: readonly TagPath[] }
  | { kind: 'annotations'; options: AnnotationTagging }
  /** `shown` holds the text of each number as the user sees it: the page that was built may give them to others. */
  | { kind: 'content'; page: number; shown: ReadonlyMap<number, string>; role: string; parent?: TagPath };

export interface TagEditResult {
  /** Where the element is now that the change was about. */
  path?: TagPath;
  /** How many elements or pieces of content it has changed. */
  count?: number;
}

/** Text outside of the structure, text that is not read aloud, or annotations without an element. */
export type TagSearch = 'untagged' | 'artifacts' | 'annotations';

export interface TagFindings {
  /** The first places of them, in the order of the pages. */
  found: readonly { page: number; text: string }[];
  /** Of all. */
  count: number;
}

/** Whether a path leads to an element or to something in it. */
export const isWithin = (path: TagPath, element: TagPath) => element.every((rank, level) => path[level] === rank);

/** The nodes and all below, each before those in it. */
export function* walkNodes(nodes: readonly TagNode[]): Generator<TagNode, void> {
  const waiting = nodes.toReversed();
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    yield node;
    for (const kid of node.kids.toReversed()) waiting.push(kid);
  }
}

/** The content of an element and of all below. */
export const nodeContent = (node: TagNode): TagContent[] => [...walkNodes([node])].flatMap(({ content }) => content);

export const nodePages = (node: TagNode): Set<number> => new Set(nodeContent(node).map(({ page }) => page));
