import { annotations } from '../pdf/annotations';
import { refsFrom } from '../pdf/cleanup';
import {
  asDict,
  asNumber,
  asRef,
  asStream,
  bytesAt,
  deleteEntries,
  dictAt,
  dictOf,
  dictsAt,
  entryAt,
  itemsAt,
  type Literal,
  nameAt,
  numberAt,
  objectAt,
  setEntries,
  setEntry,
} from '../pdf/objects';
import {
  PDFArray,
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  type PDFRef,
} from '../pdf/pdflib';
import { streamBytes } from '../pdf/streams/streamBytes';
import { type TreePair, writeNameTree } from '../pdf/trees';
import { structureRoot } from './mergeStructure';
import { standardRole } from './standardRole';
import { type DrawnTag, type LostContent, mcidsIn, pageMcids, type TagChanges } from './tagChanges';

/** Elements below it are not kept. */
export const MAX_DEPTH = 256;
/** The parent tree has a slot for every number below the highest. */
const MAX_MCID = 1_000_000;
/** Entries that may repeat what is no longer there: in words, as speech, or as files. */
const SPOKEN_TEXTS = ['Alt', 'ActualText', 'E', 'T', 'Phoneme', 'AF'];
/** Of words they tell what they look like, and not what they are. */
const DESCRIBED = ['Figure', 'Formula', 'Form'];

/** Of a table, of a field that is only drawn, or of whatever an office program has noted on the element. */
const DESCRIPTIONS = ['Summary', 'Desc', 'P'];

/**
 * Brings the structure tree in line with what the pages really hold, and makes its tables anew. What is `gone` was of
 * pages left out. Says how many elements are left.
 */
export function finishStructure(
  out: PDFDocument,
  changes: Partial<TagChanges> = {},
  gone: ReadonlySet<PDFObject> = new Set(),
): number {
  const root = structureRoot(out);
  if (!root) return 0;
  const pages = out.getPages();
  const cleaner = new Cleaner(root, pages, changes, gone);
  const rootRef = asRef(entryAt(out.catalog, 'StructTreeRoot')) ?? out.context.register(root);
  const tops = itemsAt(root, 'K').flatMap(kid => {
    const verdict = cleaner.element(kid, rootRef, undefined, 0);
    return [...(verdict.kept ? [verdict.kept] : []), ...cleaner.paragraphs(verdict, rootRef, 'P')];
  });

  for (const page of pages) {
    deleteEntries(page.node, 'StructParents');
    for (const { dict } of annotations(page)) deleteEntries(dict, 'StructParent');
  }
  setEntry(out.catalog, 'StructTreeRoot', tops.length ? rootRef : undefined);
  setEntry(root, 'K', tops);

  const Nums: Literal[] = [];
  const enter = (owner: PDFRef, key: string, value: Literal) => {
    const dict = dictOf(out.context.lookup(owner));
    if (!dict) return;
    setEntry(dict, key, Nums.length / 2);
    Nums.push(Nums.length / 2, value);
  };
  for (const owner of new Set([...pages.map(page => page.ref), ...cleaner.marked.keys()])) {
    const elements = cleaner.marked.get(owner);
    if (elements)
      enter(
        owner,
        'StructParents',
        Array.from(elements, element => element ?? null),
      );
  }
  for (const [object, element] of cleaner.objects) enter(object, 'StructParent', element);
  setEntries(root, { ParentTree: out.context.register(out.context.obj({ Nums })), ParentTreeNextKey: Nums.length / 2 });
  writeNameTree(root, 'IDTree', cleaner.identifiers);
  return cleaner.count;
}

interface Verdict {
  /** The kid as it stays. */
  kept?: PDFObject;
  /** The element was or holds content of a page that has lost some, or that is gone. */
  touched: boolean;
  /** Something of a page stays in it. */
  hasContent?: boolean;
  /** Marked contents that are paragraphs below it. */
  below?: PDFObject[][];
  /** The element's text has changed. */
  isReworded?: boolean;
  /** The element was or holds a comment that has gone, or that says something else now. */
  hasOldComment?: boolean;
}

interface Remains {
  objects: Set<PDFRef>;
  lost?: LostContent;
  mcids?: Set<number>;
}

const CELLS = ['TD', 'TH'];
/** What may hold paragraphs. */
const GROUPS = ['Document', 'Part', 'Art', 'Sect', 'Div', 'BlockQuote', 'Note', 'LBody', ...CELLS];

/** Cleans the elements, and notes for the tables what those that stay own. */
class Cleaner {
  /** By page or form: the element of each marked content. */
  readonly marked = new Map<PDFRef, (PDFRef | undefined)[]>();
  readonly objects = new Map<PDFRef, PDFRef>();
  readonly identifiers: TreePair[] = [];
  count = 0;

  private readonly seen = new Set<PDFDict>();
  private readonly left = new Map<PDFRef, ReadonlySet<number>>();
  private readonly pages: ReadonlySet<PDFObject | undefined>;
  private readonly annotations: ReadonlySet<PDFObject | undefined>;
  /** What is left on the pages that have lost something. */
  private readonly remains: ReadonlyMap<PDFObject | undefined, Remains>;

  private readonly context: PDFContext;

  constructor(
    private readonly root: PDFDict,
    pages: readonly PDFPage[],
    private readonly changes: Partial<TagChanges>,
    private readonly gone: ReadonlySet<PDFObject>,
  ) {
    this.context = root.context;
    this.pages = new Set(pages.map(page => page.ref));
    this.annotations = new Set(pages.flatMap(page => itemsAt(page.node, 'Annots')));
    const drawnBy = (page: PDFPage) => refsFrom(root.context, [entryAt(page.node, 'Resources')]);
    this.remains = new Map<PDFObject, Remains>([
      ...Array.from(changes.redrawn ?? [], page => [page.ref, { objects: drawnBy(page) }] as const),
      ...Array.from(
        changes.pages ?? [],
        ([page, lost]) => [page.ref, { lost, mcids: pageMcids(page), objects: drawnBy(page) }] as const,
      ),
    ]);
  }

  /** `inheritedPage` may be one that is gone. */
  element(entry: PDFObject, parent: PDFRef, inheritedPage: PDFObject | undefined, depth: number): Verdict {
    const element = asDict(this.context.lookup(entry));
    if (!element || !entryAt(element, 'S') || this.seen.has(element) || depth > MAX_DEPTH) return { touched: false };
    this.seen.add(element);
    const ref = asRef(entry) ?? this.context.register(element);
    const page = entryAt(element, 'Pg') ?? inheritedPage;
    if (!this.pages.has(page)) deleteEntries(element, 'Pg');

    const before = { count: this.count, identifiers: this.identifiers.length };
    const hasNewWords = itemsAt(element, 'K').some(kid => this.rewrittenTag(kid, page)?.isMoved === false);
    const verdicts = itemsAt(element, 'K').flatMap(kid => this.kidsNow(kid, ref, page, depth));
    const isReworded = verdicts.some(verdict => verdict.isReworded);
    const role = this.roleOf(element);
    const inner = role === 'LI' ? 'LBody' : GROUPS.includes(role) ? 'P' : undefined;
    const below = inner ? [] : verdicts.flatMap(verdict => verdict.below ?? []);
    let kids = verdicts.flatMap(verdict => [
      ...(verdict.kept ? [verdict.kept] : []),
      ...(inner ? this.paragraphs(verdict, ref, inner) : []),
    ]);
    const touched = verdicts.length ? verdicts.some(verdict => verdict.touched) : this.hasLost(page);
    const hasContent = verdicts.some(verdict => verdict.hasContent);
    const hasOldComment = verdicts.some(verdict => verdict.hasOldComment);
    // An element that was empty from the start stays, unless its page has gone, or all the content around it.
    if (verdicts.length ? kids.length === 0 || (touched && !hasContent) : page && !this.pages.has(page)) {
      this.count = before.count;
      this.identifiers.length = before.identifiers;
      // Without an empty cell, those behind it would stand in other columns.
      if (!verdicts.length || !CELLS.includes(this.roleOf(element))) {
        // Deleted, so that no bookmark or note keeps it in the file.
        this.context.delete(ref);
        return { touched, hasOldComment, below };
      }
      kids = [];
    }

    // What is said there are the comment's own words, or the link's.
    if (touched || (hasOldComment && this.isOfAnnotation(element))) {
      deleteEntries(element, ...SPOKEN_TEXTS);
      for (const attributes of dictsAt(element, 'A')) deleteEntries(attributes, ...DESCRIPTIONS);
    }
    // A description of something around the text may still hold.
    if (isReworded) deleteEntries(element, 'ActualText', 'E');
    if (hasNewWords && !DESCRIBED.includes(this.roleOf(element))) deleteEntries(element, 'Alt', 'T', 'Phoneme');
    const asList = objectAt(element, 'K') instanceof PDFArray;
    setEntries(element, { P: parent, K: kids.length > 1 || (asList && kids.length) ? kids : kids[0] });
    if (bytesAt(element, 'ID')) this.identifiers.push([objectAt(element, 'ID'), ref]);
    this.count++;
    return { kept: ref, touched, hasContent, isReworded, hasOldComment, below };
  }

  /** Elements of their own for what was typed below another. */
  paragraphs({ below = [] }: Verdict, parent: PDFRef, role: string): PDFRef[] {
    return below.map(kids => {
      const element = this.context.obj({ Type: 'StructElem', S: role, P: parent });
      const ref = this.context.register(element);
      setEntry(
        element,
        'K',
        kids.flatMap(kid => this.kid(kid, ref, undefined, MAX_DEPTH).kept ?? []),
      );
      this.count++;
      return ref;
    });
  }

  private isOfAnnotation(element: PDFDict) {
    return ['Annot', 'Link', 'Form'].includes(this.roleOf(element));
  }

  private roleOf(element: PDFDict) {
    return standardRole(nameAt(element, 'S') ?? '', dictAt(this.root, 'RoleMap'));
  }

  /** Corrected text has others, besides the one that it had if that stays. */
  private kidsNow(entry: PDFObject, element: PDFRef, elementPage: PDFObject | undefined, depth: number): Verdict[] {
    const object = entryAt(asDict(this.context.lookup(entry)), 'Obj');
    const drawn = object && this.changes.drawn?.get(object);
    if (drawn) return [this.drawnKid(drawn, element, depth)];
    const tag = this.rewrittenTag(entry, elementPage);
    if (!tag) return [this.kid(entry, element, elementPage, depth)];
    const old = tag.stays ? this.kid(entry, element, elementPage, depth) : { touched: false };
    const marked = (MCID: number) => this.context.obj({ Type: 'MCR', Pg: tag.page, MCID });
    const added = tag.now.map(MCID => this.kid(marked(MCID), element, elementPage, depth));
    return [
      { ...old, isReworded: !tag.isMoved },
      ...added,
      { touched: false, below: tag.below?.map(marks => marks.map(marked)) ?? [] },
    ];
  }

  private drawnKid({ page, mcid, attributes }: DrawnTag, element: PDFRef, depth: number): Verdict {
    const dict = asDict(this.context.lookup(element));
    if (dict && attributes) setEntry(dict, 'A', [...itemsAt(dict, 'A'), attributes]);
    return this.kid(this.context.obj({ Type: 'MCR', Pg: page, MCID: mcid }), element, page, depth);
  }

  private rewrittenTag(kid: PDFObject, elementPage: PDFObject | undefined) {
    const object = this.context.lookup(kid);
    const dict = asDict(object);
    const page = entryAt(dict, 'Pg') ?? elementPage;
    const mcid = asNumber(object) ?? (entryAt(dict, 'S') ? undefined : numberAt(dict, 'MCID'));
    const found = this.changes.rewritten
      ?.get(page)
      ?.find(tag => tag.mcid === mcid && tag.form === objectAt(dict, 'Stm'));
    return found && page ? { ...found, page } : undefined;
  }

  /** Something at all, or of the content with this number. */
  private hasLost(page: PDFObject | undefined, mcid?: number): boolean {
    if (page === undefined || !this.pages.has(page)) return page !== undefined;
    const lost = this.remains.get(page)?.lost;
    return lost !== undefined && (mcid === undefined || lost === 'all' || lost.has(mcid));
  }

  /** Of the tagged content of a form that has lost something. */
  private numbersLeft(form: PDFRef) {
    const stream = this.changes.forms?.has(form) ? asStream(this.context.lookup(form)) : undefined;
    if (stream && !this.left.has(form))
      this.left.set(form, mcidsIn(streamBytes(stream), dictAt(stream.dict, 'Resources')));
    return this.left.get(form);
  }

  private formHasLost(form: PDFRef, mcid?: number) {
    const lost = this.changes.forms?.get(form);
    return lost !== undefined && (mcid === undefined || lost.has(mcid));
  }

  private kid(entry: PDFObject, element: PDFRef, elementPage: PDFObject | undefined, depth: number): Verdict {
    if (this.gone.has(entry)) return { touched: true };
    const object = this.context.lookup(entry);
    const dict = asDict(object);
    if (entryAt(dict, 'S')) return this.element(entry, element, elementPage, depth + 1);

    const page = entryAt(dict, 'Pg') ?? elementPage;
    const isObject = nameAt(dict, 'Type') === 'OBJR' || !!entryAt(dict, 'Obj');
    const [mcid, form] = [asNumber(object) ?? numberAt(dict, 'MCID'), asRef(entryAt(dict, 'Stm'))];
    const stays = isObject
      ? this.keepsObject(asRef(entryAt(dict, 'Obj')), element, page)
      : this.keepsContent(mcid, form, element, page);
    if (!this.pages.has(page)) deleteEntries(dict, 'Pg');
    const drawn = isObject ? asRef(entryAt(dict, 'Obj')) : form;
    const hasLost = drawn ? this.formHasLost(drawn, isObject ? undefined : mcid) : this.hasLost(page, mcid);
    const isWhole = stays && !hasLost;
    return {
      kept: stays ? entry : undefined,
      touched: !isWhole && this.hasLost(page),
      hasContent: stays,
      hasOldComment: isObject && (!stays || !!this.changes.reworded?.has(entryAt(dict, 'Obj') as PDFObject)),
    };
  }

  /** A form or an image that only the tree leads to would bring its content back into the file. */
  private isDrawnOn(page: PDFObject | undefined, stream: PDFRef) {
    const isThere = this.pages.has(page) && this.remains.get(page)?.objects.has(stream) !== false;
    return isThere && !!asStream(this.context.lookup(stream));
  }

  private keepsObject(object: PDFRef | undefined, element: PDFRef, page: PDFObject | undefined): boolean {
    if (!object) return false;
    const isOnPage = this.annotations.has(object) && !!asDict(this.context.lookup(object));
    if (!isOnPage && !this.isDrawnOn(page, object)) return false;
    this.objects.set(object, element);
    return true;
  }

  private keepsContent(mcid = -1, form: PDFRef | undefined, element: PDFRef, page: PDFObject | undefined): boolean {
    if (!this.pages.has(page) || !Number.isInteger(mcid) || mcid < 0 || mcid > MAX_MCID) return false;
    const numbers = form ? this.numbersLeft(form) : this.remains.get(page)?.mcids;
    if (numbers?.has(mcid) === false || (form && !this.isDrawnOn(page, form))) return false;
    const owner = form ?? (page as PDFRef);
    const elements = this.marked.get(owner) ?? [];
    this.marked.set(owner, elements);
    elements[mcid] = element;
    return true;
  }
}
