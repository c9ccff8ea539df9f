import { type Marks, openMark } from '../text/glyphs/markedContent';
import { noteOperation, type Operations } from '../text/glyphs/operations';
import type { ContentText, PageText } from '../text/pageText';
import { type Replacements, replaceOperation } from '../text/rewriting/rewriteContent';
import { withoutSpokenTexts } from '../text/rewriting/spokenTexts';

/**
 * What marked content says in words of the operations that it loses goes with them. Gives the numbers of the page's own
 * marked content that has lost something, by which tags know it.
 */
export function silenceMarks({ streams }: PageText, lost: Operations, replacements: Replacements): Set<number> {
  // Every form comes after its caller.
  for (const content of [...streams.values()].reverse()) {
    const inside = lost.get(content.id);
    if (!inside) continue;
    if (content.caller) noteOperation(lost, content.caller.id, content.caller.op);
    for (const [index, by] of withoutSpokenTexts(content, inside)) replaceOperation(replacements, content, index, by);
    // A point may hold words as well, and nothing tells of which letters.
    for (const [index, { op }] of content.ops.entries())
      if (op === 'DP') replaceOperation(replacements, content, index, '');
  }
  return numbersAround(streams.get('') as ContentText, lost.get('') ?? new Set());
}

/** Of the marked content around these operations, by which tags know it. */
export function numbersAround(
  { ops, resources }: Pick<ContentText, 'ops' | 'resources'>,
  inside: ReadonlySet<number>,
): Set<number> {
  const numbers = new Set<number>();
  let marks: Marks = {};
  for (const [index, { op, args }] of ops.entries()) {
    if (op === 'BMC' || op === 'BDC') marks = openMark(marks, args[1], resources);
    else if (op === 'EMC') marks = marks.outer ?? {};
    for (let mark: Marks | undefined = inside.has(index) ? marks : undefined; mark; mark = mark.outer) {
      if (mark.mcid !== undefined) numbers.add(mark.mcid);
    }
  }
  return numbers;
}
