import { refsFrom } from '../pdf/cleanup';
import { serialise } from '../pdf/file/serialise';
import { dictOf, nameAt, nameText } from '../pdf/objects';
import { PDFArray, type PDFContext, PDFDict, type PDFObject, PDFRef, PDFStream } from '../pdf/pdflib';

/** The objects that the new document has, and what the file has in their place: each of these once. */
export type Pairs = Map<PDFRef, PDFRef>;

export interface Side {
  context: PDFContext;
  starts: readonly (PDFObject | undefined)[];
}

/** Entries that lead upwards: with them, one new page would make all others new ones. */
const UPWARDS = new Set(['Parent', 'P', 'Pg', 'Prev', 'Next', 'Dest', 'D', 'Popup', 'IRT']);
/** Of the data of a stream. */
const SAMPLES = 4096;
/** How far an object is known by what it leads to. */
const ROUNDS = 3;

interface Known {
  object: PDFObject;
  links: readonly Link[];
  /** By itself, then by more and more of what it leads to. */
  hashes: number[];
}
type Link = readonly [key: string, ref: PDFRef];

const mix = (hash: number, value: number) => Math.imul(hash ^ value, 0x01000193) ^ (hash >>> 15);

function mixText(hash: number, text: string) {
  let mixed = hash;
  for (let at = 0; at < text.length; at++) mixed = Math.imul(mixed ^ text.charCodeAt(at), 0x01000193);
  return mixed;
}

/** What stands in an object itself, and the references with the key under which each of them stands. */
function lookAt(object: PDFObject): Known {
  const links: Link[] = [];
  let hash = 0x811c9dc5;
  function look(value: PDFObject, key: string) {
    if (value instanceof PDFRef) {
      links.push([key, value]);
      hash = mix(hash, 1);
    } else if (value instanceof PDFDict) {
      for (const name of value.keys()) {
        const inner = nameText(name);
        if (inner === 'Length') continue;
        hash = mixText(hash, inner);
        look(value.get(name, true) as PDFObject, inner);
      }
    } else if (value instanceof PDFArray) {
      hash = mix(hash, 2);
      for (let index = 0; index < value.size(); index++) look(value.get(index), key);
    } else if (value instanceof PDFStream) {
      look(value.dict, key);
      const data = value.getContents();
      hash = mix(hash, data.length);
      const step = Math.max(1, Math.floor(data.length / SAMPLES));
      for (let at = 0; at < data.length; at += step) hash = mix(hash, data[at] as number);
    } else hash = mixText(hash, serialise(value, String));
  }
  look(object, '');
  return { object, links, hashes: [hash] };
}

function learn({ context, starts }: Side): Map<PDFRef, Known> {
  const known = new Map<PDFRef, Known>();
  for (const ref of refsFrom(context, starts)) {
    const object = context.lookup(ref);
    if (object) known.set(ref, lookAt(object));
  }
  for (let round = 0; round < ROUNDS; round++) {
    for (const { links, hashes } of known.values()) {
      let hash = hashes[round] as number;
      for (const [key, ref] of links) if (!UPWARDS.has(key)) hash = mix(hash, known.get(ref)?.hashes[round] ?? 0);
      hashes.push(hash);
    }
  }
  return known;
}

/** `given` are those that belong together in any case. */
export function pairObjects(next: Side, previous: Side, given: Iterable<readonly [PDFRef, PDFRef]>): Pairs {
  const [news, olds] = [learn(next), learn(previous)];
  const pairs: Pairs = new Map();
  const taken = new Set<PDFRef>();

  function pair(ref: PDFRef, old: PDFRef) {
    if (pairs.has(ref) || taken.has(old) || !news.has(ref) || !olds.has(old)) return false;
    pairs.set(ref, old);
    taken.add(old);
    return true;
  }

  /** With all that equal objects lead to in the same places. */
  function pairAlike(first: PDFRef, old: PDFRef) {
    const found = pair(first, old) ? [[first, old] as const] : [];
    for (const [ref, old] of found) {
      const [is, was] = [news.get(ref) as Known, olds.get(old) as Known];
      for (const [index, [key, inner]] of is.links.entries()) {
        const other = was.links[index]?.[1];
        const isAlike = other && news.get(inner)?.hashes[1] === olds.get(other)?.hashes[1];
        if (isAlike && !UPWARDS.has(key) && pair(inner, other)) found.push([inner, other]);
      }
    }
  }

  function pairByHash(round: number, matters: (object: PDFObject) => boolean = () => true) {
    const waiting = new Map<number, PDFRef[]>();
    for (const [ref, { hashes, object }] of olds) {
      if (taken.has(ref) || !matters(object)) continue;
      const hash = hashes[round] as number;
      const alike = waiting.get(hash);
      if (alike) alike.push(ref);
      else waiting.set(hash, [ref]);
    }
    for (const alike of waiting.values()) alike.reverse();
    for (const [ref, { hashes }] of news) {
      const alike = waiting.get(hashes[round] as number);
      while (alike?.length && !pairs.has(ref)) pairAlike(ref, alike.pop() as PDFRef);
    }
  }

  /** Pages can be alike, as blank ones are: the one in the same place comes first, then the others in their order. */
  function pairPages<Trait>(traitOf: (page: Known) => Trait | undefined, traitBefore: typeof traitOf) {
    const [now, before] = [pagesAmong(news, next), pagesAmong(olds, previous)];
    const left = new Map<Trait, Set<PDFRef>>();
    for (const ref of before) {
      const trait = taken.has(ref) ? undefined : traitBefore(olds.get(ref) as Known);
      if (trait === undefined) continue;
      const alike = left.get(trait);
      if (alike) alike.add(ref);
      else left.set(trait, new Set([ref]));
    }
    for (const isInPlace of [true, false]) {
      for (const [index, ref] of now.entries()) {
        const trait = pairs.has(ref) ? undefined : traitOf(news.get(ref) as Known);
        const alike = trait === undefined ? undefined : left.get(trait);
        const [old] = isInPlace ? [before[index]] : (alike ?? []);
        if (old && alike?.delete(old)) pairAlike(ref, old);
      }
    }
  }
  const contentOf = ({ links }: Known) => links.find(([key]) => key === 'Contents')?.[1];

  /** What differs takes the place of what stood under the same key. */
  function pairByPlace() {
    // The loop also goes through the pairs that are found meanwhile.
    for (const [ref, old] of pairs) {
      const left = new Map<string, PDFRef[]>();
      for (const [key, other] of (olds.get(old) as Known).links) {
        if (taken.has(other) || UPWARDS.has(key)) continue;
        const others = left.get(key);
        if (others) others.push(other);
        else left.set(key, [other]);
      }
      if (!left.size) continue;
      for (const [key, inner] of (news.get(ref) as Known).links) {
        const others = pairs.has(inner) ? undefined : left.get(key);
        const at = others?.findIndex(other => !taken.has(other) && isOfKind(news.get(inner), olds.get(other))) ?? -1;
        if (others && at >= 0) pair(inner, others.splice(at, 1)[0] as PDFRef);
      }
    }
  }

  for (const [ref, old] of given) pair(ref, old);
  const wholeHash = ({ hashes }: Known) => hashes[ROUNDS];
  pairPages(wholeHash, wholeHash);
  pairByHash(ROUNDS);
  pairByHash(1);
  // Large data, whatever else has become of its place.
  pairByHash(0, object => object instanceof PDFStream);
  // A page stays the same one with its content, wherever it hangs in the tree and whatever it inherited there.
  pairPages(page => pairs.get(contentOf(page) as PDFRef), contentOf);
  pairByPlace();
  return pairs;
}

/** In the order in which they are read. */
function pagesAmong(known: ReadonlyMap<PDFRef, Known>, { starts }: Side): PDFRef[] {
  const pages: PDFRef[] = [];
  const waiting = starts.flatMap(start => known.get(start as PDFRef)?.links ?? []).filter(([key]) => key === 'Pages');
  const seen = new Set<PDFRef>();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [, ref] = next;
    const node = known.get(ref);
    if (!node || seen.has(ref)) continue;
    seen.add(ref);
    if (nameAt(dictOf(node.object), 'Type') === 'Page') pages.push(ref);
    else waiting.push(...node.links.filter(([key]) => key === 'Kids').toReversed());
  }
  return pages;
}

function isOfKind(is: Known | undefined, was: Known | undefined) {
  if (!is || !was || is.object instanceof PDFStream !== was.object instanceof PDFStream) return false;
  const [now, before] = [dictOf(is.object), dictOf(was.object)];
  return !!now === !!before && ['Type', 'Subtype'].every(key => nameAt(now, key) === nameAt(before, key));
}
