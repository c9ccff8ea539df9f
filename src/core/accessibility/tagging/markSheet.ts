import type { Point } from '../../geometry/geometry';
import { centerOf } from '../../geometry/geometry';
import type { PDFRef, PDFStream } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { ReadingZone } from '../zones/readingZone';
import { zoneAt } from '../zones/readingZones';
import { cellAtPoint } from '../zones/tableGrid';
import { DECORATIVE } from './figures';
import type { Decoration, MarkedItem } from './markedItem';
import { OPEN_ARTIFACT, openMark } from './marks';
import type { ContentPart, ReadContent } from './readContent';
import type { ShownText } from './shownText';
import { Splice } from './splice';

/** In points: what lies that near to a zone belongs to it. */
const ZONE_TOLERANCE = 2;

/** Where a text is looked for among the zones: after its first letter, a little above the line. */
export const textPoint = (x: number, y: number, size: number): Point => [x + 0.2 * size, y + 0.3 * size];
export const itemPoint = ({ x, y, size, bbox }: Pick<MarkedItem, 'x' | 'y' | 'size' | 'bbox'>): Point =>
  bbox ? centerOf(bbox) : textPoint(x, y, size);

/** A form that has got numbers of its own. */
export interface MarkedForm {
  ref: PDFRef;
  stream: PDFStream;
  data: Uint8Array<ArrayBuffer>;
}

/** What is known of the texts of a page. */
export interface PageChoices {
  zones: readonly ReadingZone[];
  blocks: ReadonlyMap<ShownText, number>;
  labels: ReadonlySet<ShownText>;
  /** Headers and footers. */
  running: ReadonlySet<ShownText>;
  /** By the ranks of its pictures. */
  altTexts: readonly string[];
}

const LINE_FEED = 10;
const isSpace = (byte: number | undefined) => byte === undefined || byte <= 32;

/** With the line feeds that `mark` puts there: a document that is saved again and again doesn't grow. */
function removeMark(splice: Splice, { data, ops }: ReadContent, rank: number) {
  let { start = 0, end = 0 } = ops[rank] ?? {};
  // What stands between two operations may be a comment, which needs its end.
  if (data[start - 1] === LINE_FEED && ops[rank - 1]?.end === start - 1 && ops[rank]?.op === 'EMC') start--;
  if (data[end] === LINE_FEED) end++;
  splice.replace(start, end, isSpace(data[start - 1]) || isSpace(data[end]) ? '' : '\n');
}

/** Where texts have the same key, they are one piece. */
interface Place {
  key: string;
  isRunning?: true;
  zone?: number;
  label?: true;
}

const NUMBER = /\/MCID\s*-?\d+/;

/** Marks the contents of one page. */
export class PageMarker {
  readonly items: MarkedItem[] = [];
  readonly forms: MarkedForm[] = [];
  readonly decorative: Decoration[] = [];
  private readonly next: Map<PDFRef | undefined, number>;
  private figures = 0;

  /** `first` is the first number that the page's own content has free. */
  constructor(
    private readonly page: PageChoices,
    first = 0,
  ) {
    this.next = new Map([[undefined, first]]);
  }

  /** The content with its marks; nothing when it needs none. */
  mark(sheet: ReadContent, form?: PDFRef): Uint8Array<ArrayBuffer> | undefined {
    const { data, ops } = sheet;
    const splice = new Splice(data);
    const startOf = (rank: number) => ops[rank]?.start ?? data.length;
    const endOf = (rank: number) => ops[rank]?.end ?? data.length;
    for (const rank of sheet.gone) removeMark(splice, sheet, rank);
    for (const rank of sheet.numbered) {
      const written = latin1(data.subarray(startOf(rank), endOf(rank)));
      if (NUMBER.test(written)) splice.replace(startOf(rank), endOf(rank), written.replace(NUMBER, ' '));
    }

    const around = (first: number, last: number, mark: string) => {
      splice.insert(startOf(first), `${mark}\n`);
      splice.insert(endOf(last), '\nEMC\n');
    };
    for (const part of sheet.parts) {
      if (part.kind === 'inner') this.markForm(part);
      else if (part.kind === 'decor') around(part.first, part.last, OPEN_ARTIFACT);
      else if (part.kind === 'picture' && part.isInArtifact) {
        splice.insert(startOf(part.first), 'EMC\n');
        around(part.first, part.last, this.place(part, form));
        splice.insert(endOf(part.last), '/Artifact BMC\n');
      } else if (part.kind !== 'text') around(part.first, part.last, this.place(part, form));
      else {
        const runs = this.runsOf(part.texts);
        const [only, ...others] = runs;
        if (only && others.length === 0) around(part.first, part.last, this.enter(only, form));
        else for (const run of runs) around(run.first, run.last, this.enter(run, form));
      }
    }
    if (sheet.open) splice.insert(data.length, `\n${'EMC '.repeat(sheet.open)}`);
    return splice.isChanged ? splice.write() : undefined;
  }

  private markForm({ ref, stream, sheet }: Extract<ContentPart, { kind: 'inner' }>) {
    const data = this.mark(sheet, ref);
    if (data) this.forms.push({ ref, stream, data });
  }

  private take(form: PDFRef | undefined) {
    const mcid = this.next.get(form) ?? 0;
    this.next.set(form, mcid + 1);
    return mcid;
  }

  private add(tag: 'P' | 'Figure', item: Omit<MarkedItem, 'mcid' | 'stream'>, form: PDFRef | undefined) {
    if (this.page.zones[item.zone ?? -1]?.type === 'Artifact') return OPEN_ARTIFACT;
    const mcid = this.take(form);
    this.items.push({ ...item, mcid, ...(form && { stream: form }) });
    return openMark(tag, mcid);
  }

  private zoneOf([x, y]: Point) {
    const zone = this.page.zones.length ? zoneAt(this.page.zones, x, y, ZONE_TOLERANCE) : -1;
    return zone < 0 ? {} : { zone };
  }

  private place(part: Extract<ContentPart, { kind: 'picture' | 'drawing' }>, form: PDFRef | undefined) {
    if (part.kind === 'drawing') {
      const item = { kind: 'text' as const, x: part.x, y: part.y, size: 0, chars: 1 };
      return this.add('P', { ...item, ...this.zoneOf(itemPoint(item)) }, form);
    }
    const { bbox, isCutAway } = part;
    const figure = this.figures++;
    const alt = this.page.altTexts[figure];
    if (isCutAway || alt === DECORATIVE) {
      if (alt) this.decorative.push({ figure, bbox, alt });
      return OPEN_ARTIFACT;
    }
    const item = { kind: 'figure' as const, x: 0, y: 0, size: 0, chars: 0, figure, bbox };
    return this.add('Figure', { ...item, ...this.zoneOf(itemPoint(item)) }, form);
  }

  private enter({ texts, place }: Run, form: PDFRef | undefined) {
    const first = texts.find(text => !text.isBlank);
    if (!first || !place || place.isRunning) return OPEN_ARTIFACT;
    const block = this.page.blocks.get(first);
    return this.add(
      'P',
      {
        kind: 'text',
        x: first.origin[0],
        y: first.origin[1],
        size: first.style.fs,
        chars: texts.reduce((sum, text) => sum + text.chars, 0),
        ...(texts.every(text => text.isBold || text.isBlank) && { bold: true }),
        ...(block !== undefined && { block }),
        ...(place.zone !== undefined && { zone: place.zone }),
        ...(texts.some(text => text.isLeader) && { leads: true }),
        ...(place.label && { label: true }),
      },
      form,
    );
  }

  /** Spaces go along with the text before them. */
  private runsOf(texts: readonly ShownText[]): Run[] {
    const runs: Run[] = [];
    for (const text of texts) {
      const run = runs.at(-1);
      const place = text.isBlank ? run?.place : this.placeOf(text);
      if (run && (!place || !run.place || place.key === run.place.key)) {
        run.texts.push(text);
        run.last = text.last;
        run.place ??= place;
      } else runs.push({ first: text.first, last: text.last, texts: [text], place });
    }
    return runs;
  }

  private placeOf(text: ShownText): Place {
    const { zones, blocks, labels, running } = this.page;
    if (running.has(text)) return { key: 'running', isRunning: true };
    const point = textPoint(...text.origin, text.style.fs);
    const { zone } = this.zoneOf(point);
    const around = zone === undefined ? undefined : zones[zone];
    if (!around || zone === undefined) return { key: String(blocks.get(text)) };
    if (around.type === 'L') {
      const label = labels.has(text);
      return { key: `${zone}@${Math.round(text.origin[1])}${label}`, zone, ...(label && { label }) };
    }
    const cell = around.type === 'Table' && around.table ? cellAtPoint(around.rect, around.table, ...point) : undefined;
    return { key: `${zone}:${cell ? `${cell.row} ${cell.col}` : ''}`, zone };
  }
}

interface Run {
  first: number;
  last: number;
  texts: ShownText[];
  /** None while only spaces came. */
  place: Place | undefined;
}
