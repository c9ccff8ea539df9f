/*
 * Checks the tags of a PDF from two sides and gathers what disagrees. One walk through the
 * structure tree notes which elements claim which marks, and a pass through the content of each
 * page and form notes which mark is in force at each operation. The two are joined by the
 * dictionary of the page or form and the number of the mark, and are compared with the parent
 * tree. Text is handed to its elements along the way, and its sizes are judged only after the last
 * page, since that needs the whole document. Faults are collected by kind and don't stop the
 * reading.
 */
import { isName } from '../../src/core/content/operands';
import { PAINTING } from '../../src/core/content/paths';
import { asDict, asNumber, dictAt, entryAt, nameAt, numberAt, oneOrManyAt, streamAt } from '../../src/core/pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject } from '../../src/core/pdf/pdflib';
import { numberPairs } from '../../src/core/pdf/trees';
import { showsText } from '../../src/core/text/glyphs/holdsText';
import { openMark } from '../../src/core/text/glyphs/markedContent';
import { formId } from '../../src/core/text/glyphs/operations';
import type { ContentText, PageText, TextFragment } from '../../src/core/text/pageText';
import { salvagePageText } from '../../src/core/text/readPageText';

/** How many times as large as most of the text a heading is at least. */
const HEADING = 1.2;

/** An entry of a table of contents, or a line to write on. */
const LEADER = /([._…·] ?){4}/;

export interface TagCounts {
  pages: number;
  /**
   * Different numbers within each page or form: one that is used twice there counts once.
   */
  marks: number;
  paragraphs: number;
  headings: number;
  figures: number;
}

interface Element {
  role: string;
  /**
   * 0 until text with letters is added, then the page of the latest such text. An element that
   * runs over two pages is reported on the second.
   */
  page: number;
  /** How many letters it holds of each size, in steps of a tenth of a point. */
  sizes: Map<number, number>;
  text: string;
}

/**
 * A mark's number is unique only within one page or form, so its dictionary comes first.
 * Dictionaries are compared by identity, so both sides have to use the same objects.
 */
type Owners = ReadonlyMap<PDFDict, ReadonlyMap<number, readonly PDFDict[]>>;

/** Reads a tagged file as a screen reader has to, and says where that fails. */
export function taggingFaults(doc: PDFDocument) {
  const faults: Record<string, string[]> = {};
  function fault(kind: string, where: string) {
    faults[kind] = [...(faults[kind] ?? []), where];
  }
  const counts: TagCounts = { pages: doc.getPageCount(), marks: 0, paragraphs: 0, headings: 0, figures: 0 };
  const root = dictAt(doc.catalog, 'StructTreeRoot');
  const { owners, elements } = readOwners(doc, root);
  for (const { role } of elements.values()) {
    if (role === 'P') counts.paragraphs++;
    else if (role === 'Figure') counts.figures++;
    else if (/^H\d$/.test(role)) counts.headings++;
  }
  // By the number that a page or form gives as its `StructParents`. The value should be an array
  // with the owner of mark 3 at index 3.
  const parents = new Map(numberPairs(dictAt(root, 'ParentTree')).map(([key, value]) => [asNumber(key), value]));

  for (const [index, page] of doc.getPages().entries()) {
    const read = salvagePageText(page);
    // Kept by stream for the text runs below, which name the stream and the operation they come
    // from.
    const numbersOf = new Map<string, (number | undefined)[]>();
    for (const { content, numbers, problems } of marksOn(read)) {
      const where = `p. ${index + 1}${content.id && ` ${content.id}`}`;
      for (const [kind, op] of problems) fault(kind, `${where}, operation ${op}`);
      numbersOf.set(content.id, numbers);
      // Marks in a form belong to the form's dictionary, those in the page's own content to the
      // page. `readOwners` files them in the same way.
      const holder = content.stream?.dict ?? page.node;
      const shown = new Set(numbers.filter(number => number !== undefined));
      const listed = parents.get(numberAt(holder, 'StructParents'));
      counts.marks += shown.size;
      for (const [kind, mcid] of wrongOwners(shown, owners.get(holder) ?? new Map(), listed))
        fault(kind, `${where}, mark ${mcid}`);
    }

    for (const run of read.allRuns) {
      const holder = read.streams.get(run.stream)?.stream?.dict ?? page.node;
      const mcid = numbersOf.get(run.stream)?.[run.op];
      // If several elements claim a mark, the first gets the text. Text in a form that `marksOn`
      // has passed over has no numbers here and goes to no element.
      const owner = mcid === undefined ? undefined : owners.get(holder)?.get(mcid)?.[0];
      const element = owner && elements.get(owner);
      if (element) addText(element, run, index + 1);
    }
  }
  for (const [kind, where] of wrongSizes([...elements.values()])) fault(kind, where);
  return { counts, faults };
}

/** What is drawn within a mark needs none, and its own aren't looked at. */
function* marksOn({ streams }: PageText) {
  // Grows during the walk, so a form has to come after the content that draws it. If a page draws
  // form A within a mark and A draws B, A is covered by the mark and B by its caller.
  const covered = new Set<string>();
  for (const [id, content] of streams) {
    if (content.caller && (covered.has(content.caller.id) || covered.has(id))) {
      covered.add(id);
      continue;
    }
    const { drawn, ...marks } = readMarks(content);
    for (const form of drawn) covered.add(form);
    yield { content, ...marks };
  }
}

/** Each mark that is `shown` has one element to which it belongs, which the parent tree names too. */
function* wrongOwners(
  shown: ReadonlySet<number>,
  owned: ReadonlyMap<number, readonly PDFDict[]>,
  listed: PDFObject | undefined,
): Generator<[kind: string, mcid: number]> {
  for (const mcid of shown) {
    // A single owner has to be the very dictionary that the parent tree holds at this index; an
    // equal copy counts as another owner.
    const own = owned.get(mcid) ?? [];
    if (own.length !== 1) yield [own.length ? 'several owners' : 'no owner', mcid];
    else if (!(listed instanceof PDFArray) || listed.lookup(mcid) !== own[0])
      yield ['another owner in the parent tree', mcid];
  }
  // The other direction: an element claims a number that the content never shows.
  for (const mcid of owned.keys()) if (!shown.has(mcid)) yield ['owned but not there', mcid];
}

function addText(element: Element, { style, cells }: TextFragment, page: number) {
  const text = cells.map(cell => cell.text).join('');
  const letters = text.match(/\p{L}/gu)?.length ?? 0;
  // Digits and signs alone leave the element as it is, so they affect neither its sizes nor its
  // page.
  if (letters === 0) return;
  // Rounding brings sizes together that hardly differ: 11.96 counts as 12.
  const size = Math.round(style.fs * 10) / 10;
  element.page = page;
  element.text += text;
  element.sizes.set(size, (element.sizes.get(size) ?? 0) + letters);
}

/** Headings are larger than most of the text, and paragraphs aren't. */
function* wrongSizes(elements: readonly Element[]): Generator<[kind: string, where: string]> {
  const weights = new Map<number, number>();
  for (const { sizes } of elements)
    for (const [size, letters] of sizes) weights.set(size, (weights.get(size) ?? 0) + letters);
  // The size with the most letters in all elements together, whatever their role.
  const body = heaviest(weights);
  // For a body of 10 the limit is 11.9: 12 is large and 11.8 isn't. The tenth makes up for the
  // rounded sizes.
  const isLarge = (size: number) => size > HEADING * body - 0.1;
  for (const { role, page, sizes, text } of elements) {
    const all = [...sizes.values()].reduce((sum, letters) => sum + letters, 0);
    const large = [...sizes].reduce((sum, [size, letters]) => sum + (isLarge(size) ? letters : 0), 0);
    const where = `p. ${page} ${JSON.stringify(text.slice(0, 50))}`;
    // A paragraph may begin with a large letter, or hold a sign of another size.
    if (role === 'P' && large > 3 && !LEADER.test(text)) yield ['paragraph with text of a heading’s size', where];
    // Three letters may be smaller: of 20, at least 17 have to be large. A heading without letters
    // passes, since 0 isn't below -3.
    if (/^H\d$/.test(role) && large < all - 3) yield ['heading with text of a paragraph’s size', where];
  }
}

/**
 * Of two equal weights the first one met wins. Without any letters the result is 0.
 */
const heaviest = (weights: ReadonlyMap<number, number>) =>
  [...weights].reduce((most, entry) => (entry[1] > most[1] ? entry : most), [0, 0])[0];

/** By page or form: which elements name each of its marks. */
function readOwners(doc: PDFDocument, root: PDFDict | undefined): { owners: Owners; elements: Map<PDFDict, Element> } {
  const owners = new Map<PDFDict, Map<number, PDFDict[]>>();
  const elements = new Map<PDFDict, Element>();
  const pages = new Map<PDFObject | undefined, PDFDict>(doc.getPages().map(page => [page.ref, page.node]));
  // A stack of elements still to be read. They are taken from its end, so the walk doesn't follow
  // the order of reading, which doesn't matter for owners.
  const waiting = oneOrManyAt(root, 'K');
  for (let next = asDict(waiting.pop()); next; next = asDict(waiting.pop())) {
    const element = next;
    // An element that is listed twice, or that contains itself, is read once, so the walk comes to
    // an end.
    if (elements.has(element)) continue;
    elements.set(element, { role: nameAt(element, 'S') ?? '', page: 0, sizes: new Map(), text: '' });
    for (const kid of oneOrManyAt(element, 'K')) {
      const dict = asDict(kid);
      // A kid can be the bare number of a mark, a dictionary with an `MCID`, or another element,
      // known by its `S`, which has to wait its turn.
      const mcid = asNumber(kid) ?? numberAt(dict, 'MCID');
      if (dict && entryAt(dict, 'S')) waiting.push(dict);
      if (mcid === undefined) continue;
      // A mark in a form names its stream. Otherwise the page is the kid's own, or else that of
      // the element.
      const holder = streamAt(dict, 'Stm')?.dict ?? pages.get(entryAt(dict, 'Pg') ?? entryAt(element, 'Pg'));
      // A claim without a known page or form is dropped, so its mark shows up as one without an
      // owner.
      if (!holder) continue;
      const held = owners.get(holder) ?? new Map<number, PDFDict[]>();
      owners.set(holder, held);
      // An element that lists the same number twice is entered twice, and the mark then has
      // several owners.
      held.set(mcid, [...(held.get(mcid) ?? []), element]);
    }
  }
  return { owners, elements };
}

/** The number in force at each operation, the forms drawn within a mark, and what is wrong with the marks. */
function readMarks(content: ContentText) {
  const { ops, resources } = content;
  const numbers: (number | undefined)[] = [];
  const drawn: string[] = [];
  const problems: [kind: string, op: number][] = [];
  // The marks begun and not yet ended, innermost last. Each remembers whether it began within a
  // text object, because it has to end on the same side.
  const open: { mcid?: number; isArtifact: boolean; isInText: boolean }[] = [];
  const seen = new Set<number>();
  let isInText = false;
  let hasPath = false;
  for (const [rank, operation] of ops.entries()) {
    const { op, args } = operation;
    const [name] = args;
    if (op === 'BMC' || op === 'BDC') {
      const { mcid } = openMark({}, args[1], resources);
      if (mcid !== undefined && seen.has(mcid)) problems.push(['number used twice', rank]);
      // Looks at the marks around this one, so it has to come before the push.
      if (mcid !== undefined && open.some(mark => mark.mcid !== undefined)) problems.push(['mark in a mark', rank]);
      if (mcid !== undefined) seen.add(mcid);
      // An artifact has no place in the tree: it needs no number, but what it holds counts as
      // marked.
      const isArtifact = isName(name) && name.v === 'Artifact';
      open.push({ ...(mcid !== undefined && { mcid }), isArtifact, isInText });
    } else if (op === 'EMC') {
      const mark = open.pop();
      if (!mark) problems.push(['mark ended but not begun', rank]);
      else if (mark.isInText !== isInText) problems.push(['mark crosses a text object', rank]);
    } else if (op === 'BT' || op === 'ET') isInText = op === 'BT';

    // Looked up after the stack has changed, so the operation that begins a mark already has its
    // number, and the one that ends it has that of the mark around it. A mark without a number
    // takes on the one outside.
    const mark = open.findLast(mark => mark.mcid !== undefined);
    const isMarked = !!mark || open.some(mark => mark.isArtifact);
    // Exactly one entry per operation, even if undefined, because the text runs look up their
    // number by the index of the operation.
    numbers.push(mark?.mcid);
    const xobject = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
    const isImage = nameAt(xobject?.dict, 'Subtype') === 'Image';
    // Has to give the same id under which the form stands among the page's streams, or `marksOn`
    // wouldn't recognise it as covered.
    if (xobject && !isImage && isMarked && isName(name)) drawn.push(formId(content, name.v, rank));
    // Read before the next step clears the path. An unmarked `re f` is reported, `re n` isn't
    // because it paints nothing, and a second `f` without a new path isn't either.
    const paintsPath = PAINTING.has(op) && op !== 'n' && hasPath;
    if (PAINTING.has(op)) hasPath = false;
    else if (op === 're' || op === 'm') hasPath = true;
    if (!isMarked && (isImage || paintsPath || op === 'sh' || op === 'BI' || showsText(operation)))
      problems.push([showsText(operation) ? 'text without a mark' : 'drawing without a mark', rank]);
  }
  // The place is one past the last operation, since the end is what's absent. However many marks
  // are open, this is one fault.
  if (open.length) problems.push(['mark not ended', ops.length]);
  return { numbers, drawn, problems };
}
