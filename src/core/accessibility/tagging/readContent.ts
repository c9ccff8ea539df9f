import { type ContentOp, isName } from '../../content/operands';
import { type Paint, PaintWalk, paintInForm, seenOf, seenOfImage } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { drawnBox, innerSpace, unitBox } from '../../content/spaces';
import type { Rect } from '../../geometry/geometry';
import { asRef, dictAt, entryAt, nameAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFRef, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { isSamePlace } from '../../structure/textsOfSame';
import { showsText } from '../../text/glyphs/holdsText';
import { createPageFonts } from '../../text/glyphs/pageFonts';
import { changeState, type GraphicsState, INITIAL_STATE, startWalk, type Walk } from '../../text/glyphs/walk';
import type { DrawnShapes } from './drawnShapes';
import { type DrawnPicture, joinStrips } from './figures';
import type { FormFacts } from './formFacts';
import { markThatStays } from './marks';
import { type ShownText, TextPlaces } from './shownText';

/** One content of a page, with what it draws in the order of its operations, which are told by their ranks. */
export interface ReadContent {
  data: Uint8Array;
  ops: readonly ContentOp[];
  parts: ContentPart[];
  /** Marks of an earlier tagging, and what ends them. */
  gone: number[];
  /** Marks that stay, but for the number that they have. */
  numbered: number[];
  /** Marks that stay and are never closed. */
  open: number;
}

interface Span {
  first: number;
  last: number;
}

export type ContentPart = TextObject | ContentPicture | Drawing | Decor | InnerSheet;

interface TextObject extends Span {
  kind: 'text';
  texts: ShownText[];
}

/** An image, or a form that shows nothing but images. */
export interface ContentPicture extends Span {
  kind: 'picture';
  /** Around what is seen of it; around all of it where a clip leaves nothing. */
  bbox: Rect;
  isCutAway?: true;
  /** Several for one that is cut into strips. */
  drawn: DrawnPicture;
  /** Around all of it, and of the last of its strips. What a clip leaves of them tells nothing of their number. */
  whole: Rect;
  strip: Rect;
  /** The picture stands in an artifact of another program, which has to end before it. */
  isInArtifact?: true;
}

interface DrawnImage {
  kind: 'image';
  whole: Rect;
  /** What a clip leaves of it. */
  seen: Rect | undefined;
  stream: PDFStream;
}

/** A form with text that others draw too. */
interface Drawing extends Span {
  kind: 'drawing';
  x: number;
  y: number;
}

/** What is drawn and not read. */
interface Decor extends Span {
  kind: 'decor';
}

/** A form that only this place draws. */
export interface InnerSheet extends Span {
  kind: 'inner';
  ref: PDFRef;
  stream: PDFStream;
  sheet: ReadContent;
}

const PATH_STARTS = new Set(['m', 'l', 'c', 'v', 'y', 're']);
const PATH_ENDS = new Set(['S', 's', 'f', 'F', 'f*', 'B', 'B*', 'b', 'b*', 'n']);

type PicturePlace = Pick<ContentPicture, 'bbox' | 'isCutAway' | 'whole' | 'strip'>;

const placeOf = (whole: Rect, seen: Rect | undefined): PicturePlace => ({
  whole,
  strip: whole,
  bbox: seen ?? whole,
  ...(!seen && { isCutAway: true }),
});

/** Forms in each other that are read one by one. */
const MAX_DEPTH = 3;

interface Mark {
  stays: boolean;
  isArtifact: boolean;
}

/** Where `q` has begun. */
interface Level {
  at: number;
  parts: number;
}

/** Reads the contents of one page, one after the other: each goes on in the state that the last one has left. */
export class ContentReader {
  private readonly fonts: ReturnType<typeof createPageFonts>;
  private readonly texts: TextPlaces;
  private state: GraphicsState = { ...INITIAL_STATE };
  /** What a content leaves open, a later one may close. */
  private readonly saved: Walk['saved'] = [];
  private readonly outer: Paint[] = [];

  constructor(
    private readonly resources: PDFDict | undefined,
    private readonly forms: FormFacts,
    /** Where tables, lists and drawings are looked for. */
    private readonly shapes: DrawnShapes | undefined,
    /** Where pictures lie that count though they are marked as decoration. */
    private readonly misjudged: readonly Rect[],
  ) {
    this.texts = new TextPlaces(!!shapes);
    this.fonts = createPageFonts(resources, new Map());
  }

  read(data: Uint8Array): ReadContent {
    const walk = { ...this.startWalk(data, this.resources, this.state), saved: this.saved };
    const sheet = this.walk(walk, 0, this.outer);
    this.state = walk.state;
    return sheet;
  }

  private startWalk(data: Uint8Array, resources: PDFDict | undefined, state: GraphicsState, caller?: Walk) {
    const content = { id: '', data, ops: parseContent(data), opText: new Map(), path: [] };
    return startWalk(content, resources, { ...state }, caller);
  }

  private walk(walk: Walk, depth: number, outer: Paint[] = []): ReadContent {
    const { data, ops } = walk.content;
    const sheet: ReadContent = { data, ops, parts: [], gone: [], numbered: [], open: 0 };
    const { parts } = sheet;
    const paints = new PaintWalk(ops, walk.resources, walk.state.paint, outer);
    const marks: Mark[] = [];
    const levels: Level[] = [];
    let artifacts = 0;
    /** A mark that stays has begun or ended here: no other may cross it. */
    let barrier = -1;
    let path = -1;
    let text: (TextObject & { isBroken?: boolean }) | undefined;
    /** The marks that stay in the text object, and what they hold, which is not parted. */
    let inText = 0;
    let group: ShownText | undefined;

    function decorate(first: number, last: number) {
      const before = parts.at(-1);
      const begins = levels.at(-1);
      const isBeside = before?.kind === 'decor' && before.first > barrier && (!begins || before.first > begins.at);
      if (isBeside) before.last = last;
      else parts.push({ kind: 'decor', first, last });
    }

    function addPicture(rank: number, place: PicturePlace, drawn: DrawnPicture[number]) {
      const picture: ContentPicture = { kind: 'picture', first: rank, last: rank, ...place, drawn: [drawn] };
      const before = parts.findLastIndex(part => part.kind !== 'decor');
      const joined = joinStrips(parts[before], picture);
      if (!joined || joined.first < barrier) return void parts.push(picture);
      parts.splice(before, Infinity, joined);
      // What is open holds more than decoration.
      for (const level of levels) level.parts = -1;
    }

    function closeText(last: number) {
      if (!text) return;
      text.last = last;
      // Marks that cross it leave no room for others: it stays as it is.
      if (text.isBroken || inText > 0) barrier = last;
      else if (text.texts.some(({ isBlank }) => !isBlank)) parts.push(text);
      else decorate(text.first, last);
      text = undefined;
      group = undefined;
    }

    function show(shown: ShownText) {
      if (!text) return;
      if (!group) return void text.texts.push(shown);
      if (group.isBlank) Object.assign(group, shown, { first: group.first });
      else Object.assign(group, { chars: group.chars + shown.chars, end: shown.end });
    }

    for (const [rank, operation] of ops.entries()) {
      const { op, args } = operation;
      switch (op) {
        case 'BMC':
        case 'BDC': {
          const staying = markThatStays(operation, walk.resources);
          const isArtifact = staying === 'artifact' && !text;
          const mark: Mark = { isArtifact, stays: isArtifact || (!!staying && staying !== 'artifact') };
          marks.push(mark);
          if (!mark.stays) sheet.gone.push(rank);
          else {
            if (op === 'BDC') sheet.numbered.push(rank);
            barrier = rank;
            path = -1;
            if (text && inText++ === 0) {
              group = { ...NOTHING_SHOWN, first: rank, last: rank };
              text.texts.push(group);
            }
          }
          if (mark.isArtifact) artifacts++;
          continue;
        }
        case 'EMC': {
          const mark = marks.pop();
          if (mark?.isArtifact) artifacts--;
          if (!mark?.stays) {
            sheet.gone.push(rank);
            continue;
          }
          barrier = rank;
          path = -1;
          // This mark would end what holds the text object.
          if (text && inText === 0) text.isBroken = true;
          if (text && inText > 0 && --inText === 0 && group) {
            group.last = rank;
            group = undefined;
          }
          continue;
        }
      }
      changeState(walk, operation);
      const ended = paints.take(rank);
      if (ended) this.shapes?.add(ended, ops, rank);
      this.chooseFont(walk, operation);
      if (op === 'q') levels.push({ at: rank, parts: parts.length });
      if (op === 'Q') {
        // Nothing else is in there: all of it is one.
        const level = levels.pop();
        const isOnlyDecor = parts.at(-1)?.kind === 'decor' && parts.length - 1 === level?.parts;
        if (level && isOnlyDecor && !text && level.at > barrier) {
          parts.pop();
          decorate(level.at, rank);
        }
      }
      if (artifacts > 0) {
        const found =
          artifacts === 1 && marks.at(-1)?.isArtifact && this.misjudgedPicture(walk, operation, paints.paint);
        if (found) parts.push({ ...found, first: rank, last: rank });
        continue;
      }

      switch (op) {
        case 'BT':
          if (text) text.isBroken = true;
          text ??= { kind: 'text', first: rank, last: rank, texts: [] };
          path = -1;
          break;
        case 'ET':
          closeText(rank);
          inText = 0;
          break;
        case 'BI':
          if (!text) {
            const place = placeOf(unitBox(paints.paint.space), seenOfImage(paints.paint));
            addPicture(rank, place, latin1(data.subarray(operation.start, operation.end)));
          }
          break;
        case 'sh':
          if (!text) decorate(rank, rank);
          break;
        case 'Do': {
          const [name] = args;
          const drawn = !text && isName(name) ? this.drawn(walk, name.v, rank, depth, paints.paint) : undefined;
          if (drawn?.kind === 'decor') decorate(rank, rank);
          else if (drawn?.kind === 'image') addPicture(rank, placeOf(drawn.whole, drawn.seen), drawn.stream);
          else if (drawn) parts.push(drawn);
          break;
        }
        default:
          if (showsText(operation)) {
            const shown = this.texts.show(walk, operation, rank);
            if (text) show(shown);
            // Readers show a text that stands in no text object.
            else if (!shown.isBlank) parts.push({ kind: 'text', first: rank, last: rank, texts: [shown] });
          } else if (text) break;
          else if (PATH_STARTS.has(op)) {
            if (path < 0) path = rank;
          } else if (PATH_ENDS.has(op) && path >= 0) {
            decorate(path, rank);
            path = -1;
          }
      }
    }
    closeText(ops.length - 1);
    sheet.open = marks.filter(mark => mark.stays).length;
    // The text has been read without the clips.
    walk.state.paint = paints.paint;
    return sheet;
  }

  private misjudgedPicture({ content, resources }: Walk, { op, args: [name], start, end }: ContentOp, paint: Paint) {
    if (op !== 'BI' && op !== 'Do') return undefined;
    const [whole, seen] = [unitBox(paint.space), seenOfImage(paint)];
    // Some programs name the place of the whole picture, others what is seen of it.
    if (!seen || !this.misjudged.some(place => isSamePlace(place, seen) || isSamePlace(place, whole))) return undefined;
    const stream = isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
    if (op === 'Do' && nameAt(stream?.dict, 'Subtype') !== 'Image') return undefined;
    const drawn = [stream ?? latin1(content.data.subarray(start, end))];
    return { kind: 'picture', ...placeOf(whole, seen), drawn, isInArtifact: true } as const;
  }

  private chooseFont(walk: Walk, { op, args: [name] }: ContentOp) {
    if (op === 'Tf' && isName(name)) Object.assign(walk.state, this.fonts.named(name.v, walk.resources, !!walk.caller));
    else if (op === 'gs' && isName(name)) Object.assign(walk.state, this.fonts.ofParameters(name.v, walk.resources));
  }

  private drawn(
    walk: Walk,
    name: string,
    rank: number,
    depth: number,
    paint: Paint,
  ): ContentPart | DrawnImage | undefined {
    const names = dictAt(walk.resources, 'XObject');
    const stream = streamAt(names, name);
    if (!stream) return undefined;
    const place = { first: rank, last: rank };
    const [unit, seen] = [unitBox(paint.space), seenOfImage(paint)];
    if (nameAt(stream.dict, 'Subtype') === 'Image')
      return isOnePixel(stream.dict) ? { ...place, kind: 'decor' } : { kind: 'image', whole: unit, seen, stream };

    const ref = asRef(entryAt(names, name));
    const holds = this.forms.contents(stream, walk.resources);
    if (!holds.text && !holds.image) return { ...place, kind: 'decor' };
    const box = drawnBox(stream.dict, innerSpace(stream.dict, paint.space));
    if (!holds.text) return { kind: 'image', whole: box ?? unit, seen: box ? seenOf(box, paint) : seen, stream };
    const data = ref && this.forms.isDrawnOnce(ref) && depth < MAX_DEPTH ? readableBytes(stream) : undefined;
    if (!ref || !data) return { ...place, kind: 'drawing', x: paint.space[4], y: paint.space[5] };
    return { ...place, kind: 'inner', ref, stream, sheet: this.readForm(walk, stream, data, depth, paint) };
  }

  private readForm(caller: Walk, stream: PDFStream, data: Uint8Array, depth: number, around: Paint) {
    const resources = dictAt(stream.dict, 'Resources') ?? caller.resources;
    const paint = paintInForm(stream.dict, around);
    return this.walk(this.startWalk(data, resources, { ...caller.state, paint }, caller), depth + 1);
  }
}

/** Web pages keep places free with it, or fill areas. */
const isOnePixel = (image: PDFDict) => numberAt(image, 'Width') === 1 && numberAt(image, 'Height') === 1;

const NOTHING_SHOWN: Omit<ShownText, 'first' | 'last'> = {
  chars: 0,
  isBlank: true,
  head: '',
  origin: [0, 0],
  end: [0, 0],
  style: { u: [1, 0], n: [0, 1], sx: 1, fs: 0 },
  look: '',
  isBold: false,
  isInvisible: false,
  isLeader: false,
};
