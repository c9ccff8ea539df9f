/*
 * Reads a document's outline into a nested list of bookmarks with their titles, targets and
 * styles. The items arrive as one flat list, parents before what lies below them, and a map from
 * each node to its level nests them again without recursion. The resolver reads the names first,
 * because the targets are looked up through it afterwards.
 */
import { compact, unlessEmpty } from '../../shared/compact';
import type { OutlineItem } from '../document/bookmarks';
import { placeholderId } from '../document/pageRef';
import { dictAt, nameAt, numberAt, numbersAt, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { atOnce, type Steps } from '../pdf/steps';
import { destName, destOf, resolverOf } from './destinations';
import { type OutlineNode, outlineNodeSteps } from './outlineTree';
import { chainOf, type TargetReading, targetOfAction } from './readTargets';

/** The operations on the tree are recursive. */
const MAX_LEVELS = 32;

/**
 * Bits of an item's F entry, so a value of 3 is both italic and bold.
 */
export const ITALIC_FLAG = 1;
export const BOLD_FLAG = 2;

export const readOutline = (doc: PDFDocument) => atOnce(outlineSteps(doc));

export function* outlineSteps(doc: PDFDocument): Steps<OutlineItem[]> {
  const reading = { resolver: resolverOf(doc), pageIdOf: placeholderId };
  yield* reading.resolver.readNames();
  const top: OutlineItem[] = [];
  const levels = new Map<OutlineNode | undefined, { items: OutlineItem[]; depth: number }>();
  levels.set(undefined, { items: top, depth: 1 });

  for (const [rank, node] of (yield* outlineNodeSteps(doc)).entries()) {
    // The cast holds because a parent comes earlier in the list than its children, so its level is
    // already set. Items at the top have no parent and find the level under undefined.
    const level = levels.get(node.parent) as { items: OutlineItem[]; depth: number };
    const children: OutlineItem[] = [];
    const title = textAt(node.dict, 'Title') ?? '';
    const { dict, open } = node;
    // The children array is still empty here. Later turns of the loop fill it through the level
    // set below, so the item has to hold this very array.
    level.items.push(compact({ rank, title, ...targetsOf(dict, reading), ...styleOf(dict), open, children }));
    // What lies deeper follows as its siblings.
    levels.set(node, level.depth < MAX_LEVELS ? { items: children, depth: level.depth + 1 } : level);
    yield;
  }
  return top;
}

function targetsOf(dict: PDFDict, reading: TargetReading) {
  const [dest, action] = [destOf(dict), dictAt(dict, 'A')];
  // A destination of the item's own wins over its action, as with the url below. What is chained
  // to the action is read either way.
  const target = action && !dest ? targetOfAction(action, reading) : null;
  // An id is there only when another attachment has the same name. The name alone would then be
  // ambiguous, so the whole target is kept as the action.
  const isOneOfTwins = target?.kind === 'attachment' && !!target.id;
  return {
    dest: reading.resolver.resolve(dest),
    destName: destName(dest),
    url: !dest && nameAt(action, 'S') === 'URI' ? textAt(action, 'URI') : undefined,
    file: target?.kind === 'file' ? compact({ path: target.path, page: target.page }) : undefined,
    attachment: target?.kind === 'attachment' && !isOneOfTwins ? target.name : undefined,
    action: target?.kind === 'command' || target?.kind === 'form' || isOneOfTwins ? target : undefined,
    then: unlessEmpty(chainOf(action, reading)),
  };
}

/** Black is no colour of its own. */
function styleOf(dict: PDFDict): Pick<OutlineItem, 'bold' | 'italic' | 'color'> {
  const flags = numberAt(dict, 'F') ?? 0;
  const color = numbersAt(dict, 'C') ?? [];
  // Only three components are taken as a colour; a list of any other length counts as black.
  const [red = 0, green = 0, blue = 0] = color.length === 3 ? color : [];
  return {
    bold: flags & BOLD_FLAG ? true : undefined,
    italic: flags & ITALIC_FLAG ? true : undefined,
    color: red > 0 || green > 0 || blue > 0 ? [red, green, blue] : undefined,
  };
}
