import { freeNames } from '../document/attachment';
import { dictsIn, refsFrom } from '../pdf/cleanup';
import { dropNamedLooks, shownIn } from '../pdf/namedLooks';
import { asDict, asText, dictAt, ensureDict, entriesOf, nameAt } from '../pdf/objects';
import { type PDFObject, PDFPageLeaf, PDFRef } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { keyBytes, keyLike, namePairs, type TreePair, writeNameTree } from '../pdf/trees';
import { type Build, copiesOf } from './build';

/** These name trees have stages of their own. */
const OWN_STAGES = ['Dests', 'EmbeddedFiles'];

/**
 * The scripts, films, looks and hidden pages that files list by name. All scripts are kept, since each file's fields may
 * call its own. In the other trees the first file has the say.
 */
export function carryNames(build: Build) {
  const { out, main } = build;
  const copies = copiesOf(build);
  if (copies.length === 1 && !main.copy.isCut) return build.losses.annotations ? forgetLooks(build) : undefined;

  const trees = new Map<string, Map<string, TreePair>>();
  const freeScriptName = freeNames();
  for (const copy of copies) {
    let isLedTo: ReturnType<typeof leadsOf> | undefined;
    for (const [name, tree] of entriesOf(dictAt(copy.catalog, 'Names'))) {
      if (OWN_STAGES.includes(name)) continue;
      const pairs = trees.get(name) ?? new Map<string, TreePair>();
      trees.set(name, pairs);
      for (const [stored, value] of namePairs(asDict(tree))) {
        if (copy.isCut) isLedTo ??= leadsOf(copy);
        if (!out.context.lookup(value) || isLedTo?.(value, name) === false) continue;
        const text = asText(stored) ?? '';
        const key = keyLike(stored, name === 'JavaScript' ? freeScriptName(text) : text);
        if (!pairs.has(keyBytes(key))) pairs.set(keyBytes(key), [key, value]);
      }
    }
  }
  for (const [name, pairs] of trees) writeNameTree(ensureDict(out.catalog, 'Names'), name, [...pairs.values()]);
}

/** Scripts call other looks by name, which no page has shown. */
const forgetLooks = ({ out, main: { copy } }: Build) =>
  dropNamedLooks(out, () => {
    const gone = new Set(Array.from(shownIn(copy.source), ref => copy.copyOf(ref)));
    for (const ref of shownIn(out)) gone.delete(ref);
    return look => gone.has(look);
  });

/** Tells what the pages that are left lead to. They call scripts by name: where there are fields or scripts, all may be needed. */
function leadsOf(copy: SourceCopy) {
  const { context } = copy.catalog;
  const nodes: PDFObject[] = copy.pages().map(page => page.node);
  const reached = refsFrom(context, nodes, object => object instanceof PDFPageLeaf);
  const objects = [...nodes, ...Array.from(reached).flatMap(ref => context.lookup(ref) ?? [])];
  const mayCall = dictsIn(objects).some(
    dict => nameAt(dict, 'Subtype') === 'Widget' || nameAt(dict, 'S') === 'JavaScript',
  );
  return (value: PDFObject, tree: string) =>
    tree === 'JavaScript' ? mayCall : value instanceof PDFRef && reached.has(value);
}
