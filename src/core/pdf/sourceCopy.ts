import { dictsIn } from './cleanup';
import { cloneDirect } from './cloneDirect';
import { borrow } from './lentObjects';
import {
  asDict,
  deleteEntries,
  dictAt,
  entryAt,
  holderOf,
  infoOf,
  itemsAt,
  nameText,
  objectAt,
  setEntry,
} from './objects';
import {
  PDFArray,
  type PDFDict,
  type PDFDocument,
  type PDFName,
  type PDFObject,
  type PDFPage,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
  PDFStream,
} from './pdflib';
import { pagesByObject, type Share } from './share';
import { namePairs } from './trees';

/** Where a page of a file goes in the output. */
export interface Placement {
  pageIndex: number;
  /** Reserved, and still empty. */
  ref: PDFRef;
  /** The page is copied whole, and then loses something. */
  isRedacted: boolean;
}

/** The document is one file, with each of its pages in its place: stages leave it as it is. */
export const isOneFile = (copies: readonly SourceCopy[]) => copies.length === 1 && copies.every(copy => copy.isInOrder);

/** By the ranks of replaced pages in their file: the pages of the output that took their places. */
export type Heirs = ReadonlyMap<number, PDFRef>;

/** What names a page under one of these belongs to that page; all else leads there. */
const OWNER_KEYS = ['P', 'Pg'];

/**
 * A file copied whole into a document being built: its placed pages, its catalogue and all that they refer to, each
 * object once. References to a page lead to its first place, and those to a page left out, or to one of its
 * annotations, lead to `gone`. What led to a page that was replaced leads to its heir, and nothing else
 * of it does. The library's own copier drags in whole pages, and overflows the stack on long lists.
 */
export class SourceCopy {
  /** Stands for what was left out, and is written as null. */
  readonly gone: PDFRef;
  /** The copies of the file's catalogue and of its information. They are not the output's yet. */
  readonly catalog: PDFDict;
  readonly info: PDFDict | undefined;
  /** Each page of the file is there once, and in its order. */
  readonly isInOrder: boolean;
  /** For each annotation of a page that is placed again, the same one in its first place. */
  readonly twins = new Map<PDFObject, PDFObject>();

  private readonly kept: ReadonlySet<PDFPage>;
  private readonly isOfLeftOut: (ref: PDFRef) => boolean;
  private readonly refs = new Map<PDFRef, PDFRef>();
  private readonly heirs: ReadonlyMap<PDFRef, PDFRef>;
  private readonly waiting: [from: PDFRef, to: PDFRef][] = [];
  private readonly made: PDFObject[] = [];
  /** Pages that no reader shows but scripts may spawn. */
  private readonly templates: ReadonlySet<PDFObject>;

  constructor(
    readonly source: PDFDocument,
    private readonly out: PDFDocument,
    private readonly placements: readonly Placement[],
    heirs: Heirs = new Map(),
    readonly share?: Share,
    /** Entries of the catalogue that stay behind, with all that only they lead to. */
    leftBehind: readonly string[] = [],
  ) {
    const pages = source.getPages();
    this.heirs = new Map(Array.from(heirs, ([index, heir]) => [(pages[index] as PDFPage).ref, heir]));
    const pageOf = ({ pageIndex }: Placement) => pages[pageIndex] as PDFPage;
    const kept = new Set(placements.map(pageOf));
    this.kept = kept;
    this.isInOrder =
      placements.length === pages.length && placements.every((place, at) => place.pageIndex === at) && !heirs.size;
    this.templates = new Set(namePairs(dictAt(dictAt(source.catalog, 'Names'), 'Templates')).map(([, page]) => page));

    this.gone = out.context.nextRef();
    const owners = this.lacksPages ? pagesByObject(source) : undefined;
    this.isOfLeftOut = ref => owners?.get(ref)?.every(page => !kept.has(page)) || !!share?.isOthers(ref);
    for (const placement of placements.toReversed()) this.refs.set(pageOf(placement).ref, placement.ref);
    this.refs.set(source.context.trailerInfo.Root as PDFRef, this.gone);

    const firstCopies = new Map<PDFPage, PDFDict>();
    for (const placement of placements) {
      const page = pageOf(placement);
      const first = firstCopies.get(page);
      const node = first ? this.copyAgain(first) : this.copyPage(page.node);
      if (!first) firstCopies.set(page, node);
      out.context.assign(placement.ref, node);
      for (const entry of itemsAt(node, 'Annots')) {
        const annotation = asDict(out.context.lookup(entry));
        if (annotation && entryAt(annotation, 'P')) setEntry(annotation, 'P', placement.ref);
      }
    }
    const catalog = (share?.catalog ?? source.catalog).clone();
    deleteEntries(catalog, ...leftBehind);
    this.catalog = this.copy(catalog);
    const info = infoOf(source);
    this.info = info && this.copy(info);
  }

  get lacksPages() {
    return this.kept.size < this.source.getPageCount();
  }

  /** The pages of the file of which the output has nothing: thousands, where a file is made of each. */
  get leftOut(): readonly PDFPage[] {
    return this.source.getPages().filter(page => !this.kept.has(page));
  }

  /** The copy has lost something, which the file may also hold where no page shows it. */
  get isCut() {
    return this.lacksPages || this.isRedacted;
  }

  get isRedacted() {
    return this.placements.some(place => place.isRedacted);
  }

  /** Where an object of the file went, if anything led to it. */
  copyOf(ref: PDFRef): PDFRef | undefined {
    return this.refs.get(ref) ?? (this.isOfLeftOut(ref) ? this.gone : undefined);
  }

  /** Where one arrives that is led to a page of the file. */
  arrivalAt(page: PDFRef): PDFRef {
    return this.heirs.get(page) ?? this.refs.get(page) ?? this.gone;
  }

  /** The output's pages that came from this file, once they are in its page tree. */
  pages(): PDFPage[] {
    const refs = new Set(this.placements.map(placement => placement.ref));
    return this.out.getPages().filter(page => refs.has(page.ref));
  }

  /** All that were copied. */
  streams(): PDFStream[] {
    return this.made.filter(object => object instanceof PDFStream);
  }

  /** All dictionaries that were copied. */
  dicts(): PDFDict[] {
    return dictsIn(this.made);
  }

  /** Wherever something still leads to one, nothing is there. */
  deleteDicts(goes: (dict: PDFDict) => boolean) {
    for (const ref of this.refs.values()) {
      const dict = asDict(this.out.context.lookup(ref));
      if (dict && goes(dict)) this.out.context.delete(ref);
    }
  }

  /** With what it inherits, and with lists of its own, which stages may change. */
  private copyPage(node: PDFDict): PDFDict {
    const page = node.clone();
    for (const key of PDFPageLeaf.InheritableEntries) setEntry(page, key, entryAt(holderOf(node, key), key));
    for (const key of ['Annots', 'Contents']) {
      if (objectAt(node, key) instanceof PDFArray) setEntry(page, key, objectAt(node, key));
    }
    deleteEntries(page, 'Parent');
    const copy = this.copy(page);
    // Forms, tags and twins know annotations by their references.
    const numbered = (entry: PDFObject) => (asDict(entry) ? this.out.context.register(entry) : entry);
    if (itemsAt(copy, 'Annots').some(asDict)) setEntry(copy, 'Annots', itemsAt(copy, 'Annots').map(numbered));
    return copy;
  }

  /** A page placed again shares all but its annotations. Tags and articles know only its first place. */
  private copyAgain(first: PDFDict): PDFDict {
    const { context } = this.out;
    const annotations = itemsAt(first, 'Annots').filter(entry => asDict(context.lookup(entry)));
    const twins = new Map<PDFObject, PDFRef>(annotations.map(ref => [ref, context.nextRef()]));
    const again = (dict: PDFDict) => {
      const twin = cloneDirect(dict, context, value => twins.get(value) ?? value);
      deleteEntries(twin, 'StructParent', 'StructParents', 'B');
      this.made.push(twin);
      return twin;
    };
    for (const [ref, twin] of twins) {
      context.assign(twin, again(context.lookup(ref) as PDFDict));
      this.twins.set(twin, ref);
    }
    return again(first);
  }

  private copy<Kind extends PDFObject>(value: Kind): Kind {
    const copy = this.copyDirect(value);
    for (let next = this.waiting.pop(); next; next = this.waiting.pop()) {
      const [from, to] = next;
      const object = this.share?.objects.get(from) ?? this.source.context.lookup(from);
      // A page that is not in the tree was deleted by another program, and its parent would bring all the others.
      const isStray = object instanceof PDFPageTree || (object instanceof PDFPageLeaf && !this.templates.has(from));
      if (object && !isStray) this.out.context.assign(to, this.copyDirect(object));
    }
    return copy;
  }

  private copyDirect<Kind extends PDFObject>(value: Kind): Kind {
    const copy = cloneDirect(value, this.out.context, this.exchange);
    this.made.push(copy);
    return copy;
  }

  private readonly exchange = (value: PDFObject, key?: PDFName) => {
    if (!(value instanceof PDFRef)) return value;
    const heir = this.heirs.get(value);
    if (heir && !(key && OWNER_KEYS.includes(nameText(key)))) return heir;
    let to = this.copyOf(value);
    if (!to && borrow(this.out.context, value)) return value;
    if (!to) {
      to = this.out.context.nextRef();
      this.refs.set(value, to);
      this.waiting.push([value, to]);
    }
    return to;
  };
}
