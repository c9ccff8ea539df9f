import { isDict, isName, isNumber, type Operand } from '../content/operands';
import { formatName } from '../content/writeContent';
import { dictAt, entryAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import type { PageText } from '../text/pageText';
import { type Replacements, replaceOperation } from '../text/rewriteContent';

/** What marked content says in other words, or in a file of its own. */
const SPOKEN = ['ActualText', 'Alt', 'E', 'AF'];

/** Operations by the id of their content. */
export type Operations = Map<string, Set<number>>;

export const noteOperation = (operations: Operations, id: string, op: number) =>
  operations.set(id, (operations.get(id) ?? new Set()).add(op));

/**
 * The marked content around what is removed may say it once more: all its words go, and its number stays. Gives the
 * numbers of the page's own marked content that has lost something. `removed` gets the drawings of forms that have.
 */
export function silenceMarks(
  { streams }: PageText,
  pageResources: PDFDict | undefined,
  removed: Operations,
  replacements: Replacements,
): Set<number> {
  const lost = new Set<number>();
  // Every form comes after its caller.
  for (const content of [...streams.values()].reverse()) {
    const { id, ops, caller, resources = pageResources } = content;
    const going = removed.get(id);
    if (!going) continue;
    if (caller) noteOperation(removed, caller.id, caller.op);

    const open: number[] = [];
    const touched = new Set<number>();
    for (const [index, { op }] of ops.entries()) {
      if (op === 'BDC' || op === 'BMC') open.push(index);
      else if (op === 'EMC') open.pop();
      else if (going.has(index)) for (const mark of open) touched.add(mark);
    }
    for (const mark of touched) {
      const [tag, list] = ops[mark]?.args ?? [];
      const { mcid, speaks } = readList(list, resources);
      if (caller === undefined && mcid !== undefined) lost.add(mcid);
      if (!speaks || !isName(tag)) continue;
      const properties = mcid === undefined ? ' BMC' : ` <</MCID ${mcid}>> BDC`;
      replaceOperation(replacements, content, mark, formatName(tag.v) + properties);
    }
  }
  return lost;
}

function readList(list: Operand | undefined, resources: PDFDict | undefined) {
  if (isDict(list)) {
    const mcid = list.v.get('MCID');
    return { mcid: isNumber(mcid) ? mcid : undefined, speaks: SPOKEN.some(key => list.v.has(key)) };
  }
  const dict = isName(list) ? dictAt(dictAt(resources, 'Properties'), list.v) : undefined;
  return { mcid: numberAt(dict, 'MCID'), speaks: SPOKEN.some(key => entryAt(dict, key)) };
}
