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
export type ContentSpans = ReadonlyMap<TagNode, readonly [first: number, last: number]>;

/** Tags without any content are not in it. */
export function contentSpans(kids: readonly TagNode[]): ContentSpans {
  const spans = new Map<TagNode, [number, number]>();
  function spanOf(node: TagNode) {
    const pages = node.content.map(({ page }) => page);
    for (const kid of node.kids) pages.push(...(spanOf(kid) ?? []));
    if (!pages.length) return undefined;
    const span: [number, number] = [Infinity, -Infinity];
    for (const page of pages) [span[0], span[1]] = [Math.min(span[0], page), Math.max(span[1], page)];
    spans.set(node, span);
    return span;
  }
  kids.forEach(spanOf);
  return spans;
}

/** Whether it is shown with a page: one without any content is shown with each. */
export function isOnPage(node: TagNode, page: number, spans: ContentSpans): boolean {
  const holds = (inner: TagNode): boolean => {
    const [first, last] = spans.get(inner) ?? [Infinity, -Infinity];
    return page >= first && page <= last && (inner.content.some(part => part.page === page) || inner.kids.some(holds));
  };
  return !spans.has(node) || holds(node);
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

/** These are open at first. */
const OPEN_LEVELS = 2;

/** `folds` holds what the user has opened and closed. */
export function tagLines(
  kids: readonly TagNode[],
  folds: ReadonlyMap<string, boolean>,
  isShown: (node: TagNode) => boolean,
): TagLine[] {
  const lines: TagLine[] = [];
  function add(nodes: readonly TagNode[], level: number) {
    const shown = nodes.filter(isShown);
    for (const [index, node] of shown.entries()) {
      const key = keyOf(node.path);
      const line: TagLine = { key, likelyHeight: LINE_HEIGHT, node, level, index, count: shown.length };
      lines.push(line);
      if (!node.kids.some(isShown)) continue;
      line.isOpen = folds.get(key) ?? level <= OPEN_LEVELS;
      if (line.isOpen) add(node.kids, level + 1);
    }
  }
  add(kids, 1);
  return lines;
}
