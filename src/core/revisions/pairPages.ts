import { pageContentBytes } from '../content/pageContent';
import { refsFrom } from '../pdf/cleanup';
import { asDict, asStream, entriesOf, entryAt, inheritedAt, nameAt, nameText, objectAt } from '../pdf/objects';
import type { PDFObject, PDFPage } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import { plainLines } from '../text/plainText';
import type { IsSame } from './sameness';

export interface ComparedPage {
  page: PDFPage;
  /** From 0. */
  index: number;
  words(): readonly string[];
}

/** A page of each version; or one that the other version doesn't have. */
export interface PagePair {
  before?: ComparedPage;
  after?: ComparedPage;
  /** They show the same, but for comments and fields. */
  isSame: boolean;
}

/** As large a part of their words do two versions of one page have in common. */
const LEAST_ALIKE = 0.3;

export const comparedPages = (pages: readonly PDFPage[]): ComparedPage[] =>
  pages.map((page, index) => {
    let words: readonly string[] | undefined;
    return {
      page,
      index,
      words: () => (words ??= plainLines(page).join(' ').split(/\s+/).filter(Boolean)),
    };
  });

/** Also on a page that has them from those above it. */
export const samePart = (isSame: IsSame, { page: before }: ComparedPage, { page: after }: ComparedPage, key: string) =>
  isSame(inheritedAt(before.node, key), inheritedAt(after.node, key));

/** What it draws with, by kind and name. Pages often share a list of all that any of them needs. */
export function usedBy({ page }: ComparedPage): Map<string, PDFObject> {
  const content = latin1(pageContentBytes(page, undefined, () => {}));
  const named = new Set(Array.from(content.matchAll(/\/[^\s()<>[\]{}/%]+/g), ([name]) => name));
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
  ['MediaBox', 'CropBox', 'Rotate'].every(key => samePart(isSame, before, after, key)) &&
  sameResources(isSame, before, after);

function likeness(before: readonly string[], after: readonly string[]) {
  const left = new Map<string, number>();
  for (const word of before) left.set(word, (left.get(word) ?? 0) + 1);
  let common = 0;
  for (const word of after) {
    const count = left.get(word) ?? 0;
    if (!count) continue;
    common++;
    left.set(word, count - 1);
  }
  return (2 * common) / (before.length + after.length);
}

/** In the order of the newer version, then those that have gone. */
export function pairPages(before: readonly ComparedPage[], after: readonly ComparedPage[], isSame: IsSame): PagePair[] {
  const partners = new Map<ComparedPage, { before: ComparedPage; isSame: boolean }>();
  const left = new Set(before);
  function pair(old: ComparedPage, now: ComparedPage, same: boolean) {
    partners.set(now, { before: old, isSame: same });
    left.delete(old);
  }

  // Mostly a page keeps its number in the file; one that was copied has another.
  const byRef = new Map(before.map(old => [old.page.ref, old]));
  for (const now of after) {
    const old = byRef.get(now.page.ref);
    if (old && isSameContent(isSame, old, now)) pair(old, now, true);
  }
  for (const now of after) {
    if (partners.has(now)) continue;
    const old = [...left].find(old => isSameContent(isSame, old, now));
    if (old) pair(old, now, true);
  }
  for (const now of after) {
    if (partners.has(now)) continue;
    let best: { old: ComparedPage; alike: number } | undefined;
    for (const old of left) {
      const [was, is] = [old.words(), now.words()];
      // Of scans, only their place tells which one it was.
      const alike = was.length || is.length ? likeness(was, is) : Number(old.page.ref === now.page.ref);
      if (alike >= LEAST_ALIKE && alike > (best?.alike ?? 0)) best = { old, alike };
    }
    if (best) pair(best.old, now, false);
  }
  return [
    ...after.map((now): PagePair => ({ after: now, isSame: false, ...partners.get(now) })),
    ...Array.from(left, (old): PagePair => ({ before: old, isSame: false })),
  ];
}

/** Those whose partners stand in another order: as few as can be told of. */
export function movedPages(pairs: readonly PagePair[]): Set<PagePair> {
  const placed = pairs.filter(({ before, after }) => before && after);
  const indexOf = (pair: PagePair) => pair.before?.index ?? 0;
  // The last pair of the best rising row of each length.
  const ends: PagePair[] = [];
  const previous = new Map<PagePair, PagePair | undefined>();
  for (const pair of placed) {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (indexOf(ends[middle] as PagePair) < indexOf(pair)) low = middle + 1;
      else high = middle;
    }
    previous.set(pair, ends[low - 1]);
    ends[low] = pair;
  }
  const moved = new Set(placed);
  for (let pair = ends.at(-1); pair; pair = previous.get(pair)) moved.delete(pair);
  return moved;
}
