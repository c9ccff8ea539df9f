import type { TagNode, TagPath } from '../../../../core/accessibility/tags/tagTree';

/** Names a tag in the panel. */
export const keyOf = (path: TagPath) => path.join('/');

export function tagAt(kids: readonly TagNode[] | null | undefined, path: TagPath): TagNode | undefined {
  const [first, ...rest] = path;
  const node = first === undefined ? undefined : kids?.[first];
  return rest.length ? node && tagAt(node.kids, rest) : node;
}

export const tagOf = (kids: readonly TagNode[] | null | undefined, key: string | undefined) =>
  key === undefined ? undefined : tagAt(kids, key.split('/').map(Number));

/** On which pages the content of a tag lies, with that of all in it. */
type Span = readonly [first: number, last: number];

/** Of the tags that hold others. */
export type ContentSpans = ReadonlyMap<TagNode, Span>;

const NOWHERE: Span = [Infinity, -Infinity];

export function contentSpans(kids: readonly TagNode[]): ContentSpans {
  const spans = new Map<TagNode, Span>();
  function spanOf(node: TagNode): Span {
    let [first, last] = node.page === undefined ? NOWHERE : [node.page, node.page];
    for (const { page } of node.content) {
      if (page < first) first = page;
      if (page > last) last = page;
    }
    if (!node.kids.length) return [first, last];
    for (const kid of node.kids) {
      const span = spanOf(kid);
      if (span[0] < first) first = span[0];
      if (span[1] > last) last = span[1];
    }
    const span: Span = [first, last];
    spans.set(node, span);
    return span;
  }
  kids.forEach(spanOf);
  return spans;
}

/** Whether it is shown with a page: one that has no content and names no page is shown with each. */
export function isOnPage(node: TagNode, page: number, spans: ContentSpans): boolean {
  const holds = (inner: TagNode): boolean => {
    const [first, last] = spans.get(inner) ?? [page, page];
    return (
      page >= first &&
      page <= last &&
      (inner.page === page || inner.content.some(part => part.page === page) || inner.kids.some(holds))
    );
  };
  const isEmpty =
    spans.get(node)?.[0] === Infinity || (!node.kids.length && !node.content.length && node.page === undefined);
  return isEmpty || holds(node);
}

export interface TagLine {
  key: string;
  likelyHeight: number;
  node: TagNode;
  /** From 1. */
  level: number;
  /** Among those of its parent that are shown. */
  index: number;
  count: number;
  /** Absent where there is nothing to unfold. */
  isOpen?: boolean;
}

const LINE_HEIGHT = 24;

/** How many levels are open at first. */
const OPEN_LEVELS = 2;

/** What the user has opened and closed, by key. */
type Folds = ReadonlyMap<string, boolean>;

const isOpen = (folds: Folds, key: string, level: number) => folds.get(key) ?? level <= OPEN_LEVELS;

/** With all open in which a tag lies. */
export function unfoldedTo(folds: Folds, selected: string): Folds {
  const ranks = selected.split('/');
  const above = ranks.slice(1).map((_, at) => ranks.slice(0, at + 1).join('/'));
  const closed = above.filter((key, at) => !isOpen(folds, key, at + 1));
  return closed.length ? new Map([...folds, ...closed.map(key => [key, true] as const)]) : folds;
}

export function tagLines(kids: readonly TagNode[], folds: Folds, isShown: (node: TagNode) => boolean): TagLine[] {
  const lines: TagLine[] = [];
  function add(nodes: readonly TagNode[], level: number, above: string) {
    const shown = nodes.filter(isShown);
    let index = 0;
    for (const node of shown) {
      const key = `${above}${node.path[level - 1]}`;
      const line: TagLine = { key, likelyHeight: LINE_HEIGHT, node, level, index: index++, count: shown.length };
      lines.push(line);
      if (!node.kids.some(isShown)) continue;
      line.isOpen = isOpen(folds, key, level);
      if (line.isOpen) add(node.kids, level + 1, `${key}/`);
    }
  }
  add(kids, 1, '');
  return lines;
}
