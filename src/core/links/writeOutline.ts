import { type Bookmark, type Bookmarks, targetText } from '../document/bookmarks';
import { dictAt, entryAt, setEntry } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { hexText, textString } from '../pdf/textString';
import { DestResolver, destArray, destOf } from './destinations';
import { type OutlineNode, outlineNodes, writeOutlineTree } from './outlineTree';
import { BOLD_FLAG, ITALIC_FLAG } from './readOutline';
import { chainedActions } from './readTargets';
import { actionFor, actionsFor, type Places, setActions } from './writeTargets';

const hasTarget = (dict: PDFDict) => !!(entryAt(dict, 'Dest') ?? entryAt(dict, 'A'));

/**
 * Without those that have lost their target, or as headings all their children, and have no child left. Where one is left,
 * the part begins there.
 */
function withoutOrphans(nodes: readonly OutlineNode[], orphans: ReadonlySet<PDFDict>): OutlineNode[] {
  const parents = new Set(nodes.map(node => node.parent));
  const kept = new Set<OutlineNode | undefined>();
  for (const node of nodes.toReversed()) {
    const isEmptyHeading = parents.has(node) && !hasTarget(node.dict);
    if (kept.has(node) || !(orphans.has(node.dict) || isEmptyHeading)) kept.add(node).add(node.parent);
  }
  const left = nodes.filter(node => kept.has(node));
  const firstBelow = new Map<OutlineNode | undefined, OutlineNode>();
  for (const node of left.toReversed()) {
    const first = firstBelow.get(node);
    if (first && orphans.has(node.dict) && !hasTarget(node.dict)) setEntry(node.dict, 'Dest', destOf(first.dict));
    firstBelow.set(node.parent, node);
  }
  return left;
}

/** The bookmarks that came with the files, one file after the other. `orphans` led to pages that were left out. */
export function writeOutline(out: PDFDocument, copies: readonly SourceCopy[], orphans: ReadonlySet<PDFDict>) {
  if (copies.length > 1 || orphans.size) writeOutlineTree(out, withoutOrphans(copies.flatMap(outlineNodes), orphans));
}

/** Leaves out what leads to no page, such as a web address, unless it stands below a bookmark that does. */
export function keepPageBookmarks(out: PDFDocument) {
  const nodes = outlineNodes(out);
  const resolver = new DestResolver(out);
  const own = new Set<OutlineNode | undefined>();
  for (const node of nodes) if (own.has(node.parent) || resolver.resolve(destOf(node.dict))) own.add(node);
  for (const node of nodes.toReversed()) if (own.has(node)) own.add(node.parent);
  const kept = nodes.filter(node => own.has(node));
  if (kept.length < nodes.length) writeOutlineTree(out, kept);
}

/** The copy of the file's item that a bookmark came from, unless that has lost its target. */
export type OriginalOf = (origin: NonNullable<Bookmark['origin']>) => PDFDict | undefined;

/** The document's own tree, in place of those of the files. */
export function writeBookmarks(out: PDFDocument, tree: Bookmarks, places: Places, originalOf?: OriginalOf) {
  const nodes: OutlineNode[] = [];
  const orphans = new Set<PDFDict>();

  function add(bookmark: Bookmark, parent?: OutlineNode) {
    const { title, bold, italic, color, open, origin, children } = bookmark;
    const F = (bold ? BOLD_FLAG : 0) | (italic ? ITALIC_FLAG : 0) || undefined;
    const node = { dict: out.context.obj({ Title: hexText(title), F, C: color }), parent, open };
    nodes.push(node);

    const isUnedited = origin?.target === targetText(bookmark);
    const ofFile = origin && originalOf?.(origin);
    const original = isUnedited && ofFile;
    const former = chainedActions(dictAt(ofFile, 'A'));
    const action = original ? undefined : actionOf(out, bookmark, places);
    if (original) for (const key of ['Dest', 'A', 'SE']) setEntry(node.dict, key, entryAt(original, key));
    else if (action) setActions(node.dict, action, actionsFor(out, bookmark.then, places, true, former));
    else if (isUnedited || bookmark.pageId || bookmark.action) orphans.add(node.dict);
    for (const child of children) add(child, node);
  }
  for (const bookmark of tree) add(bookmark);
  writeOutlineTree(out, withoutOrphans(nodes, orphans));
}

function actionOf(out: PDFDocument, { pageId, view, action, url, file, attachment }: Bookmark, places: Places) {
  const page = pageId ? places.pageRefOf(pageId) : undefined;
  // Joined manuals have the same names: one that leads elsewhere is another's.
  const name = action?.kind === 'dest' && (page || !pageId) && places.destKeyOf(action.name, page);
  return (
    (name && out.context.obj({ S: 'GoTo', D: name })) ||
    (page && out.context.obj({ S: 'GoTo', D: destArray(page, view) })) ||
    (action && actionFor(out, action, places)) ||
    (url && out.context.obj({ S: 'URI', URI: textString(url) })) ||
    (file && actionFor(out, { kind: 'file', ...file }, places)) ||
    (attachment && actionFor(out, { kind: 'attachment', name: attachment }, places)) ||
    undefined
  );
}
