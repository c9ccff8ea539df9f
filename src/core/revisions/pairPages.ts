import { longestRise } from '../comparison/matching/longestRise';
import { pageContentBytes } from '../content/pageContent';
import { refsFrom } from '../pdf/cleanup';
import { asDict, asStream, entriesOf, entryAt, inheritedAt, nameAt, nameText, objectAt } from '../pdf/objects';
import type { PDFDocument, PDFObject, PDFPage } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import type { IsSame } from '../signing/revisions/sameness';

export interface ComparedPage {
  page: PDFPage;
  /** From 0. */
  index: number;
}

/** A page of each version. */
export interface PagePair {
  before: ComparedPage;
  after: ComparedPage;
}

export const comparedPages = (doc: PDFDocument): ComparedPage[] =>
  doc.getPages().map((page, index) => ({ page, index }));

/** Whether two pages have the same entry, which they may have from those above them. */
export const samePart = (isSame: IsSame, { page: before }: ComparedPage, { page: after }: ComparedPage, key: string) =>
  isSame(inheritedAt(before.node, key), inheritedAt(after.node, key));

/** Colour spaces that count without being named (ISO 32000-1, 8.6.5.6). */
const UNNAMED = ['/DefaultGray', '/DefaultRGB', '/DefaultCMYK'];

/** What it draws with, by kind and name. Pages often share a list of all that any of them needs. */
export function usedBy({ page }: ComparedPage): Map<string, PDFObject> {
  const content = latin1(pageContentBytes(page, undefined, () => {}));
  const named = new Set([...UNNAMED, ...Array.from(content.matchAll(/\/[^\s()<>[\]{}/%]+/g), ([name]) => name)]);
  // A name may be written in two ways.
  const areSure = ![...named].some(name => name.includes('#'));
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const all = (counts: (name: string) => boolean) =>
    new Map(
      entriesOf(resources).flatMap(([kind, list]) =>
        (asDict(list)?.entries() ?? []).flatMap(([key, value]) =>
          counts(key.asString()) ? [[`${kind} ${nameText(key)}`, value] as const] : [],
        ),
      ),
    );
  const used = all(name => named.has(name));
  return areSure && !borrows(page, used.values()) ? used : all(() => true);
}

/** Drawings without resources of their own draw with those of the page. */
function borrows({ doc, node }: PDFPage, used: Iterable<PDFObject>) {
  const refs = refsFrom(doc.context, used, object => object === node);
  return [...refs].some(ref => {
    const dict = asStream(doc.context.lookup(ref))?.dict;
    return nameAt(dict, 'Subtype') === 'Form' && !entryAt(dict, 'Resources');
  });
}

function sameResources(isSame: IsSame, before: ComparedPage, after: ComparedPage) {
  if (samePart(isSame, before, after, 'Resources')) return true;
  const [was, is] = [usedBy(before), usedBy(after)];
  return [...new Set([...was.keys(), ...is.keys()])].every(key => isSame(was.get(key), is.get(key)));
}

const isSameContent = (isSame: IsSame, before: ComparedPage, after: ComparedPage) =>
  isSame(objectAt(before.page.node, 'Contents'), objectAt(after.page.node, 'Contents')) &&
  ['MediaBox', 'CropBox', 'Rotate', 'UserUnit', 'Group'].every(key => samePart(isSame, before, after, key)) &&
  sameResources(isSame, before, after);

/** The pages that show the same, but for comments and fields, by their newer versions. */
export function samePages(before: readonly ComparedPage[], after: readonly ComparedPage[], isSame: IsSame) {
  const partners = new Map<ComparedPage, ComparedPage>();
  const left = new Set(before);
  function pair(now: ComparedPage, old: ComparedPage | undefined) {
    if (!old || partners.has(now) || !left.has(old) || !isSameContent(isSame, old, now)) return;
    partners.set(now, old);
    left.delete(old);
  }
  // Mostly a page keeps its number in the file; one that was copied has another.
  const byRef = new Map(before.map(old => [old.page.ref, old]));
  for (const now of after) pair(now, byRef.get(now.page.ref));
  for (const now of after) if (!partners.has(now)) for (const old of left) pair(now, old);
  return partners;
}

/** The pages whose partners stand in another order: as few as can be told of. */
export function movedPages(pairs: readonly PagePair[]): Set<PagePair> {
  const moved = new Set(pairs);
  for (const at of longestRise(pairs.map(({ before }) => before.index))) moved.delete(pairs[at] as PagePair);
  return moved;
}
