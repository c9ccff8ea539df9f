import type { Rect } from '../../geometry/geometry';
import { itemsAt, type LiteralDict, pdfName, setEntries } from '../../pdf/objects';
import { type PDFContext, PDFDict, PDFNumber, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { FIGURE_KEY } from '../../structure/ownKeys';
import type { AutoTagReport } from './autoTag';
import type { Decoration, MarkedItem } from './markedItem';

/** A structure tree while it is made. */
export interface GrowingTree {
  context: PDFContext;
  /** The element that holds all others. */
  top: PDFRef;
  /** By page or form: the element of each number in its content. */
  owners: Map<PDFRef, PDFRef[]>;
  /** The cells that others name. */
  cells: Map<string, PDFRef>;
  /** Around the last heading, which is the last of them: how large each was, from 1 for the largest. */
  headings: number[];
  /** The figures whose description is that of the page's list. */
  described: PDFRef[];
  report: AutoTagReport;
}

export const growingTree = (context: PDFContext, top: PDFRef): GrowingTree => ({
  context,
  top,
  owners: new Map(),
  cells: new Map(),
  headings: [],
  described: [],
  report: {
    paragraphs: 0,
    headings: 0,
    figures: 0,
    figuresWithoutAlt: 0,
    links: 0,
    fields: 0,
    annotations: 0,
    tables: 0,
    lists: 0,
    unreadablePages: 0,
  },
});

interface TagElement {
  ref: PDFRef;
  dict: PDFDict;
}

const TYPE = pdfName('Type');
const ROLE = pdfName('S');
const PARENT = pdfName('P');
const PAGE = pdfName('Pg');
const KIDS = pdfName('K');
const REFERENCE = pdfName('OBJR');
const OBJECT = pdfName('Obj');

const numbers: PDFNumber[] = [];
/** Numbers are kept: each page begins from 0, and the library is slow to write one. */
function numberOf(mcid: number) {
  numbers[mcid] ??= PDFNumber.of(mcid);
  return numbers[mcid];
}

const layoutBox = (box: Rect) => ({ O: 'Layout', BBox: box.map(value => Math.round(value * 100) / 100) });

/** Makes the elements of a page. */
export class PageElements {
  constructor(
    readonly tree: GrowingTree,
    private readonly page: PDFRef,
    private readonly altTexts: readonly string[],
  ) {}

  /** `kidsOf` makes what it holds, which names it as its owner. */
  element(role: string, parent: PDFRef, kidsOf: (ref: PDFRef) => readonly PDFObject[]): TagElement {
    const { context } = this.tree;
    const ref = context.nextRef();
    const dict = PDFDict.withContext(context);
    dict.set(ROLE, pdfName(role));
    dict.set(PARENT, parent);
    dict.set(PAGE, this.page);
    const kids = kidsOf(ref);
    const [first] = kids;
    if (first) dict.set(KIDS, kids.length === 1 ? first : context.obj([...kids]));
    context.assign(ref, dict);
    return { ref, dict };
  }

  /** The element of an annotation, whose page is named beside it: a fifth entry would make the dictionary twice as large. */
  annotation(role: string, annotation: PDFRef): TagElement {
    const { context, top } = this.tree;
    const dict = PDFDict.withContext(context);
    dict.set(ROLE, pdfName(role));
    dict.set(PARENT, top);
    dict.set(KIDS, this.referenceTo(annotation));
    return { ref: context.register(dict), dict };
  }

  /** Another annotation for the same element. */
  addObject(element: PDFRef, annotation: PDFRef) {
    const { context } = this.tree;
    const dict = context.lookup(element, PDFDict);
    dict.set(KIDS, context.obj([...itemsAt(dict, 'K'), this.referenceTo(annotation)]));
  }

  private referenceTo(annotation: PDFRef) {
    const reference = PDFDict.withContext(this.tree.context);
    reference.set(TYPE, REFERENCE);
    reference.set(OBJECT, annotation);
    reference.set(PAGE, this.page);
    return reference;
  }

  /** Its level is one below that of the last larger heading: readers count on none being left out. */
  heading(size: number): string {
    const { headings } = this.tree;
    while ((headings.at(-1) ?? 0) >= size) headings.pop();
    return `H${headings.push(size)}`;
  }

  /** Something else than a figure can't say what a picture in it shows: one with a description is an element of its own. */
  content(items: readonly MarkedItem[], owner: PDFRef, told?: Pick<MarkedItem, 'figure'>): PDFObject[] {
    return items.map(item => (item !== told && this.altOf(item) ? this.figure(owner, item) : this.own(item, owner)));
  }

  figure = (parent: PDFRef, item: MarkedItem) => this.illustration('Figure', parent, [item], item.bbox).ref;

  /** The new element says what `alt` does, or else what is to be said of the figure of rank `own`, or of its first one. */
  illustration(
    role: 'Figure' | 'Formula',
    parent: PDFRef,
    items: readonly MarkedItem[],
    box: Rect | undefined,
    alt = '',
    captionOf: (ref: PDFRef) => readonly PDFObject[] = () => [],
    own?: number,
  ): TagElement {
    const { report, described } = this.tree;
    const first = own === undefined ? items.find(item => item.kind === 'figure') : { figure: own };
    const listed = this.altOf(first);
    const told = alt && listed ? undefined : first;
    const element = this.element(role, parent, ref => [...this.content(items, ref, told), ...captionOf(ref)]);
    const text = alt || listed;
    setEntries(element.dict, {
      Alt: text ? hexText(text) : undefined,
      A: box && layoutBox(box),
      [FIGURE_KEY]: told?.figure,
    } satisfies LiteralDict);
    if (listed && told) described.push(element.ref);
    if (role === 'Figure') report.figures++;
    if (role === 'Figure' && !text) report.figuresWithoutAlt++;
    return element;
  }

  /** No tag leads to a decoration, but the user finds it again. */
  decoration({ figure, bbox, alt }: Decoration) {
    const { context, described } = this.tree;
    const said = { Pg: this.page, Alt: hexText(alt), A: layoutBox(bbox), [FIGURE_KEY]: figure };
    described.push(context.register(context.obj(said)));
  }

  private altOf = (item: Pick<MarkedItem, 'figure'> | undefined) => this.altTexts[item?.figure ?? -1]?.trim() ?? '';

  private own({ mcid, stream }: MarkedItem, owner: PDFRef): PDFObject {
    const { context, owners } = this.tree;
    const holder = stream ?? this.page;
    const owned = owners.get(holder) ?? [];
    owned[mcid] = owner;
    owners.set(holder, owned);
    return stream ? context.obj({ Type: 'MCR', Pg: this.page, Stm: stream, MCID: mcid }) : numberOf(mcid);
  }
}
