import {
  asDict,
  asList,
  asName,
  asNumber,
  dictAt,
  dictsAt,
  entryAt,
  itemsAt,
  nameAt,
  nameText,
  numbersAt,
  objectAt,
  oneOrManyAt,
  textAt,
} from '../../pdf/objects';
import { PDFDict, PDFNull, PDFNumber, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import type { Comparison, Rule, Rules } from './comparison';
import { askedOnce, type LaterSignatures } from './laterSignatures';
import type { Revision } from './revision';

/** All that a tag may have which says nothing itself: neither a text nor a language, nor how to read what it holds. */
const SILENT = new Set(['Type', 'S', 'P', 'K', 'Pg', 'NS']);
/** Where the meanings of the usual tags are laid down (ISO 32000-2, 14.8.6). */
const NAMESPACES = new Set(['http://iso.org/pdf/ssn', 'http://iso.org/pdf2/ssn']);
/** By which a screen reader tells of nothing but the field. */
const ROLES = new Set(['Document', 'Part', 'Art', 'Sect', 'Div', 'NonStruct', 'Span', 'P', 'Form', 'Annot']);
/** What a tag has that stands for a field (ISO 32000-1, 14.7.4.3). One of the page's text has another number besides. */
const OF_REFERENCE = new Set(['Type', 'Obj', 'Pg']);

/** One that gives the usual tags another meaning has further entries. */
function isUsualNamespace(object: PDFObject | undefined): boolean {
  const space = asDict(object);
  return !!space && hasOnly(space, new Set(['Type', 'NS'])) && NAMESPACES.has(textAt(space, 'NS') ?? '');
}

const hasOnly = (dict: PDFDict, keys: ReadonlySet<string>) => dict.keys().every(key => keys.has(nameText(key)));

/** Trees are far flatter. */
const DEEPEST = 32;

interface NumberedTag {
  key: number;
  /** As it is stored. */
  value: PDFObject;
}

/**
 * The tags of pages and fields by their numbers, from a part of the tree on. Undefined where readers may find different
 * ones: they search by order and by limits.
 */
function numberedTags(revision: Revision, stored: PDFObject | undefined): NumberedTag[] | undefined {
  const found: NumberedTag[] = [];
  const seen = new Set<PDFDict>();
  /** The highest number for which readers look in what was passed. */
  let reached = Number.NEGATIVE_INFINITY;
  function isRead(node: PDFDict, depth: number): boolean {
    const pairs = itemsAt(node, 'Nums');
    const kids = dictsAt(node, 'Kids');
    if (seen.has(node) || depth > DEEPEST || pairs.length % 2 || (pairs.length && kids.length)) return false;
    seen.add(node);
    const [low = Number.NEGATIVE_INFINITY, high = Number.NEGATIVE_INFINITY] = numbersAt(node, 'Limits') ?? [];
    const isLimited = Number.isFinite(low);
    if (isLimited && low <= reached) return false;
    for (let at = 0; at < pairs.length; at += 2) {
      const key = asNumber(revision.at(pairs[at]));
      if (key === undefined || key <= reached || key < low || (isLimited && key > high)) return false;
      found.push({ key, value: pairs[at + 1] as PDFObject });
      reached = key;
    }
    if (!kids.every(kid => isRead(kid, depth + 1))) return false;
    if (isLimited && reached > high) return false;
    reached = Math.max(reached, high);
    return true;
  }
  const root = revision.at(stored);
  return !root || (root instanceof PDFDict && isRead(root, 0)) ? found : undefined;
}

/**
 * What may change in the tags of a signed document (ISO 32000-1, 14.7): programs that sign a tagged one say there where
 * their field is. Nothing else may be heard than before, nor in another order.
 */
export function createTagRules({ before, after, same, moreItems }: Comparison, { parts }: LaterSignatures) {
  const isSilent = (tag: PDFDict) =>
    hasOnly(tag, SILENT) &&
    ROLES.has(nameAt(tag, 'S') ?? '') &&
    (!objectAt(tag, 'NS') || isUsualNamespace(objectAt(tag, 'NS')));
  const isReference = (dict: PDFDict) =>
    nameAt(dict, 'Type') === 'OBJR' && hasOnly(dict, OF_REFERENCE) && parts.has(dictAt(dict, 'Obj'));
  const isTag = askedOnce(object => {
    const tag = asDict(object);
    if (!tag) return false;
    if (isReference(tag)) return true;
    const kids = oneOrManyAt(tag, 'K');
    return isSilent(tag) && kids.length > 0 && kids.every(isTag);
  });

  const isEmpty = (value: PDFObject | undefined) =>
    asList(value)?.every(item => !item || item === PDFNull) ?? (!value || value === PDFNull);

  /** By its number a page or a field finds its tags. */
  const numbers: Rule = (was, is) => {
    const [old, now] = [numberedTags(before, was), numberedTags(after, is)];
    if (!old || !now) return same(was, is);
    let found = 0;
    for (const { key, value } of now) {
      const known = old[found];
      if (known?.key === key) {
        if (!same(known.value, value)) return false;
        found++;
      } else if (!isEmpty(after.at(value)) && !isTag(after.at(value))) return false;
    }
    return found === old.length;
  };
  const root = (revision: Revision) => dictAt(revision.catalog, 'StructTreeRoot');
  const allNumbers = once(() => numberedTags(after, entryAt(root(after), 'ParentTree')));
  const byNumber = once(() => new Map(allNumbers()?.map(({ key, value }) => [key, value])));

  const moreTags = moreItems(isTag);
  /** A new tag around all that stood at the top: a widespread library wants a single one there. */
  const around = once(() => {
    const [stored, ...others] = itemsAt(root(after), 'K');
    const tag = asDict(after.at(stored));
    const isNew = !others.length && !before.at(stored) && itemsAt(root(before), 'K').length > 0;
    return isNew && tag && isSilent(tag) && nameAt(tag, 'S') === 'Document' ? tag : undefined;
  });
  const topTags: Rule = (was, is) => moreTags(was, around() ? entryAt(around(), 'K') : is);
  const parent: Rule = (was, is) =>
    same(was, is) || (!!around() && before.at(was) === root(before) && after.at(is) === around());
  const ofTag: Rules = { K: moreTags, P: parent };
  const aNumber: Rule = (was, is) =>
    [before.at(was), after.at(is)].every(value => !value || value instanceof PDFNumber);
  return {
    ofTag,
    ofRoot: {
      K: topTags,
      Namespaces: moreItems(isUsualNamespace),
      ParentTree: numbers,
      ParentTreeNextKey: aNumber,
    } satisfies Rules,
    /** For a part of the tree of numbers that is judged by itself. */
    ofNumbers(node: PDFRef): Rules {
      const areRight = once(() => !!allNumbers() && numbers(node, node));
      return { Nums: areRight, Limits: areRight };
    },
    /** A widespread library numbers the pages, too, and has the Tab key follow the tags. */
    ofPage: {
      // By a number that leads to tags, what the page shows could be read aloud as something else.
      StructParents: (was, is) =>
        same(was, is) ||
        (!was &&
          after.at(is) instanceof PDFNumber &&
          !!allNumbers() &&
          isEmpty(after.at(byNumber().get(asNumber(after.at(is)) as number)))),
      Tabs: (was, is) => same(was, is) || (!was && asName(after.at(is)) === 'S'),
    } satisfies Rules,
  };
}

function once<Answer>(ask: () => Answer): () => Answer {
  let known: { answer: Answer } | undefined;
  return () => {
    known ??= { answer: ask() };
    return known.answer;
  };
}
