// What is in force where text stands, besides its own style: who writes it elsewhere in the page must set it again.
import { type ContentOp, isDict, isName, isNumber, isString } from '../../content/operands';
import { hexString } from '../../content/writeContent';
import {
  applyMatrix,
  boundsOf,
  IDENTITY,
  intersect,
  type Matrix,
  multiplyMatrices,
  type Point,
  type Rect,
} from '../../document/geometry';
import { dictAt, entriesOf, entryAt, numberAt, numbersAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { fillOf, INITIAL_FILL, setFill } from '../fill';
import type { ContentText, PageText, TextFragment } from '../pageText';
import { matrixOf } from '../walk';
import { strokeOf } from './measure';

/**
 * Treated as immutable: Walk puts a new object in place of the old one at every change, so
 * readSettings can keep a reference as a snapshot. Changing a field in place would alter what was
 * noted for earlier operations.
 */
export interface Setting {
  /** The operations that set the colour and the width of outlines. */
  stroke: string;
  lineWidth: number;
  /** Entries for an /ExtGState: transparency, blend mode, overprint. */
  parameters: Readonly<Record<string, PDFObject | undefined>>;
  opacity: { fill: number; stroke: number };
  /** Of the transparency groups around it. */
  groupOpacity: number;
  /** Nothing shows outside. Only the box around the real shape. */
  clip: Rect | null;
  /** The layers, from the outermost. */
  layers: readonly PDFObject[];
  /** The innermost tag, or that the text is none of the document's. */
  tag?: ContentTag;
}

/**
 * Numbers count within one content only, so `mcid` identifies something just together with `form`.
 */
export interface ContentTag {
  name: string;
  /** None for what only decorates the page. */
  mcid?: number;
  /** The string of its language, if it is set here. */
  lang?: string;
  /** The form whose content has this number; else it is the page's. */
  form?: PDFObject;
}

const INITIAL: Setting = {
  stroke: '0 G',
  lineWidth: 1,
  parameters: {},
  opacity: { fill: 1, stroke: 1 },
  groupOpacity: 1,
  clip: null,
  layers: [],
};

/**
 * Values are compared by identity, so two PDF objects with equal content still count as different.
 * Keys must also come in the same order. A missing tag is compared as an empty object.
 */
const sameEntries = (a: object = {}, b: object = {}) => {
  const [left, right] = [Object.entries(a), Object.entries(b)];
  return (
    left.length === right.length && left.every(([key, value], at) => right[at]?.[0] === key && right[at][1] === value)
  );
};

/** Whether text in both can be drawn together. */
export function isLike(a: Setting, b: Setting) {
  if (a === b) return true;
  const plain = ({ stroke, lineWidth, groupOpacity, clip }: Setting) => [stroke, lineWidth, groupOpacity, clip].join();
  return (
    plain(a) === plain(b) &&
    sameEntries(a.parameters, b.parameters) &&
    sameEntries(a.opacity, b.opacity) &&
    sameEntries(a.layers, b.layers) &&
    sameEntries(a.tag, b.tag)
  );
}

/** The parameters that change how text looks, with what they are at first. */
const PARAMETERS: Readonly<Record<string, string>> = {
  BM: '/Normal',
  OP: 'false',
  op: 'false',
  OPM: '0',
  AIS: 'false',
  TK: 'true',
};

/** By the id of their content and the index of their operation, for all that show these fragments. */
export function readSettings(
  { streams }: PageText,
  pageResources: PDFDict | undefined,
  runs: Iterable<TextFragment>,
): (run: TextFragment) => Setting {
  const wanted = new Map<string, Map<number, Setting>>();
  // Climbs to the operation that calls the content, since a form's setting starts from the one at
  // its call. The climb is needed only when a content is first met: after that its callers are
  // noted already. INITIAL holds the place until the walk gets there.
  const want = (id: string, op: number) => {
    const ofContent = wanted.get(id) ?? new Map<number, Setting>();
    if (!wanted.has(id)) {
      wanted.set(id, ofContent);
      const { caller } = streams.get(id) as ContentText;
      if (caller) want(caller.id, caller.op);
    }
    ofContent.set(op, INITIAL);
  };
  for (const { stream, op } of runs) want(stream, op);

  // The matrix in force at each wanted operation, by content id and index, as in "id@12". The
  // empty key stands for the page itself, which has no caller.
  const places = new Map<string, Matrix>([['', IDENTITY]]);
  // Every form comes after its caller.
  for (const content of streams.values()) {
    const found = wanted.get(content.id);
    if (!found) continue;
    const { caller, stream } = content;
    // Already final, because the caller was walked before. In another order this would still be
    // the placeholder INITIAL, and the form would lose the clip, layers and opacity around it.
    const around = caller && (wanted.get(caller.id)?.get(caller.op) as Setting);
    const place = places.get(caller ? `${caller.id}@${caller.op}` : '') ?? IDENTITY;
    // The form's own matrix applies first, then the one at its call. A content without a stream
    // takes the place as it is.
    const matrix = stream
      ? multiplyMatrices(matrixOf(numbersAt(stream.dict, 'Matrix') ?? []) ?? IDENTITY, place)
      : place;
    const walk = new Walk(
      content,
      content.resources ?? pageResources,
      matrix,
      around ? inForm(around, content, matrix) : INITIAL,
    );
    for (const [index, operation] of content.ops.entries()) {
      // Noted before the operation is taken, so that it gets what the earlier operations have left
      // in force.
      if (found.has(index)) {
        found.set(index, walk.setting);
        places.set(`${content.id}@${index}`, walk.ctm);
      }
      walk.take(operation);
    }
  }
  return run => wanted.get(run.stream)?.get(run.op) ?? INITIAL;
}

/** A group is made on its own, and drawn with what is in force around it. */
function inForm(around: Setting, { stream }: ContentText, matrix: Matrix): Setting {
  const dict = stream?.dict;
  const box = numbersAt(dict, 'BBox') as number[] | undefined;
  const layer = entryAt(dict, 'OC');
  // Inside a group the opacity begins at 1 again, and the one outside is multiplied into
  // `groupOpacity`: 0.5 around it and a fill opacity of 0.4 give 0.2. Without a /Group nothing is
  // spread here, and the form inherits both values unchanged.
  const group = dictAt(dict, 'Group') && {
    opacity: INITIAL.opacity,
    groupOpacity: around.groupOpacity * around.opacity.fill,
  };
  return {
    ...around,
    ...group,
    clip: box?.length === 4 ? clipped(around.clip, cornersOf(box), matrix) : around.clip,
    layers: layer ? [...around.layers, layer] : around.layers,
  };
}

/**
 * All four corners, because a matrix that turns or skews can make any of them the outermost.
 */
const cornersOf = ([x1 = 0, y1 = 0, x2 = 0, y2 = 0]: readonly number[]): Point[] => [
  [x1, y1],
  [x2, y1],
  [x2, y2],
  [x1, y2],
];

/**
 * An empty result must not become null, which would mean no clip at all. So boxes that don't meet
 * give a rectangle without area, and a path without points counts as the single point 0, 0.
 */
function clipped(clip: Rect | null, path: readonly Point[], matrix: Matrix): Rect {
  const box = boundsOf(path.length ? path.map(point => applyMatrix(matrix, point)) : [[0, 0]]);
  return clip ? (intersect(clip, box) ?? [0, 0, 0, 0]) : box;
}

const PAINTING = new Set(['n', 'f', 'F', 'f*', 'B', 'B*', 'b', 'b*', 's', 'S']);

/**
 * Follows the operations of one content and keeps `setting` and `ctm` up to date for readSettings,
 * which reads both between calls of `take`. Operations must come in their order, each once.
 * Graphics states and marked content have separate stacks, since their pairs may overlap.
 */
class Walk {
  private readonly saved: { setting: Setting; ctm: Matrix; stroke: typeof INITIAL_FILL }[] = [];
  private readonly marks: Pick<Setting, 'layers' | 'tag'>[] = [];
  private stroke = INITIAL_FILL;
  /**
   * In the space of the operations; `clipped` brings the points to the page when the path is
   * painted.
   */
  private path: Point[] = [];
  private clips = false;

  constructor(
    private readonly content: ContentText,
    private readonly resources: PDFDict | undefined,
    public ctm: Matrix,
    public setting: Setting,
  ) {}

  take(operation: ContentOp) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    switch (op) {
      case 'q':
        this.saved.push({ setting: this.setting, ctm: this.ctm, stroke: this.stroke });
        break;
      case 'Q': {
        // Marked content is no part of the graphics state: a tag opened after `q` is still open
        // after `Q`, so layers and tag are carried over. A `Q` without its `q` changes nothing.
        const { layers, tag } = this.setting;
        const saved = this.saved.pop();
        if (!saved) break;
        this.ctm = saved.ctm;
        this.stroke = saved.stroke;
        this.setting = { ...saved.setting, layers, tag };
        break;
      }
      case 'cm':
        this.ctm = multiplyMatrices(matrixOf(numbers.slice(-6)) ?? IDENTITY, this.ctm);
        break;
      case 'w':
        // The width is scaled to the page by the root of the matrix's area factor: with [2 0 0 2 0
        // 0], `3 w` gives 3 × √4 = 6. Unequal scales are averaged this way: 4 across and 1 up give
        // a factor of 2.
        this.set({
          lineWidth: (numbers[0] ?? 1) * Math.sqrt(Math.abs(this.ctm[0] * this.ctm[3] - this.ctm[1] * this.ctm[2])),
        });
        break;
      case 'G':
      case 'RG':
      case 'K':
      case 'CS':
      case 'SC':
      case 'SCN':
        // Stroke colours go through the code for fills, which is why the operator is put in lower
        // case: `RG` is handled as `rg`.
        this.stroke = setFill(this.stroke, { ...operation, op: op.toLowerCase() }, this.resources);
        this.set({ stroke: strokeOf(fillOf(this.stroke, this.content.caller !== undefined).ops) });
        break;
      case 'gs':
        this.setParameters(dictAt(dictAt(this.resources, 'ExtGState'), isName(args[0]) ? args[0].v : ''));
        break;
      case 'BMC':
      case 'BDC':
        this.open(operation);
        break;
      case 'EMC':
        // Back to what was in force before the matching start. A stray `EMC` finds no entry and
        // changes nothing.
        this.set(this.marks.pop() ?? {});
        break;
      case 're': {
        const [x = 0, y = 0, width = 0, height = 0] = numbers;
        this.path.push(...cornersOf([x, y, x + width, y + height]));
        break;
      }
      case 'm':
      case 'l':
      case 'c':
      case 'v':
      case 'y':
        // Control points count as well. A curve stays within the hull of its points, so the box
        // may be too large but doesn't cut the curve.
        for (let at = 0; at + 1 < numbers.length; at += 2)
          this.path.push([numbers[at] as number, numbers[at + 1] as number]);
        break;
      case 'W':
      case 'W*':
        // Only noted here: the clip takes effect with the operator that paints or ends the path,
        // and doesn't limit what came before.
        this.clips = true;
        break;
      default:
        if (!PAINTING.has(op)) break;
        if (this.clips) this.set({ clip: clipped(this.setting.clip, this.path, this.ctm) });
        this.path = [];
        this.clips = false;
    }
  }

  private set(changes: Partial<Setting>) {
    this.setting = { ...this.setting, ...changes };
  }

  private setParameters(dict: PDFDict | undefined) {
    const { parameters, opacity, lineWidth } = this.setting;
    // Later entries win over those of an earlier `gs`. Then whatever equals its initial value is
    // dropped: /BM /Multiply followed by /BM /Normal leaves no BM. The keys end up in the order of
    // PARAMETERS, on which the comparison in isLike relies.
    const all = { ...parameters, ...Object.fromEntries(entriesOf(dict)) };
    const chosen = Object.keys(PARAMETERS).filter(key => all[key] && String(all[key]) !== PARAMETERS[key]);
    this.set({
      parameters: Object.fromEntries(chosen.map(key => [key, all[key]])),
      opacity: { fill: numberAt(dict, 'ca') ?? opacity.fill, stroke: numberAt(dict, 'CA') ?? opacity.stroke },
      lineWidth: numberAt(dict, 'LW') ?? lineWidth,
    });
  }

  private open({ op, args: [name, properties] }: ContentOp) {
    const { layers, tag } = this.setting;
    // Pushed before any return, even for a start without a usable name, so that each `EMC` takes
    // off the entry of its own start.
    this.marks.push({ layers, tag });
    if (!isName(name)) return;
    const lists = dictAt(this.resources, 'Properties');
    const layer = name.v === 'OC' && op === 'BDC' && isName(properties) && entryAt(lists, properties.v);
    if (layer) this.set({ layers: [...layers, layer] });
    // The properties stand either in the operation itself or under a name in the resources. The
    // number is sought in both, the language only in the operation.
    const inline = isDict(properties) ? properties.v : undefined;
    const named = isName(properties) ? dictAt(lists, properties.v) : undefined;
    const [number, language] = [inline?.get('MCID'), inline?.get('Lang')];
    const mcid = isNumber(number) ? number : numberAt(named, 'MCID');
    const lang = isString(language) ? hexString(language.v) : undefined;
    // A tag with neither a number nor the name Artifact leaves the outer one in force: a /Span
    // without MCID inside /P with MCID 3 still gives P and 3.
    if (mcid !== undefined) this.set({ tag: { name: name.v, mcid, lang, form: this.content.stream } });
    else if (name.v === 'Artifact') this.set({ tag: { name: name.v } });
  }
}
