import { rectOf } from '../../forms/signatureFields';
import { inflate, intersect, type Rect } from '../../geometry/geometry';
import { asDict, asName, dictsAt, inheritedAt, nameAt, numberAt, objectAt } from '../../pdf/objects';
import { documentOver } from '../../pdf/openPdf';
import { pageRotation } from '../../pdf/pageBoxes';
import { type PDFDict, PDFPage, PDFPageLeaf, type PDFRef } from '../../pdf/pdflib';
import type { PageText, ShownItem } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { glyphsUnder } from '../../text/rewriting/glyphsUnder';
import { showsPictureUnder, type Unpack } from './imagesUnder';
import type { Revision } from './revision';

/** Bits of /F. */
const [HIDDEN, PRINT, NO_ZOOM, NO_ROTATE, NO_VIEW] = [2, 4, 8, 16, 32];
/** With either, an annotation doesn't keep to its rectangle. */
export const LEAVES_ITS_PLACE = NO_ZOOM | NO_ROTATE;
/** So much smaller a page may be shown, while what doesn't shrink with it covers more and more. */
const SMALLEST_ZOOM = 0.25;

/** Points. */
const EDGE = 3;
/** Of a signature. */
const MARGIN = 0.2;
/** Square points: a quarter of a sheet of A4. */
const VAST = 125_000;

/** More than anybody needs to sign. */
export function isVast(widget: PDFDict): boolean {
  return areaOf(seenRect(widget) ?? [0, 0, 0, 0]) > VAST;
}

/** What a later revision has put on a page of the signed one. */
export interface Placed {
  page: PDFRef;
  widget: PDFDict;
}

/**
 * Whether the pages of one file draw something under new signatures, by page and zone. When a whole council signs, each is
 * compared with all that follow. What a page draws is the same for them all: if it is not, that is a change already.
 */
export type DrawnUnder = Map<string, Promise<boolean>>;

/** As much of a revision as one needs to see its pages. */
type Pages = Pick<Revision, 'at' | 'root' | 'context'>;

/** Whether a new signature lies over what the page had to say: its text, an answer, a comment, another signature. */
export async function hidesInk(
  before: Pages,
  { page, widget }: Placed,
  drawn: DrawnUnder,
  unpack?: Unpack,
): Promise<boolean> {
  const zone = zoneOf(widget, asDict(before.at(page)));
  return !!zone && isOverInk(before, { page, zones: [zone] }, drawn, unpack);
}

/** The parts of a page through which nothing is seen: boxes side by side. */
export interface HiddenZones {
  page: PDFRef;
  zones: readonly Rect[];
  /** The annotation as it was, which hides nothing where it covers itself. */
  self?: PDFDict | undefined;
}

export async function isOverInk(
  before: Pages,
  { page: ref, zones, self }: HiddenZones,
  drawn: DrawnUnder,
  unpack?: Unpack,
): Promise<boolean> {
  const page = asDict(before.at(ref));
  if (!page) return false;
  // Letters that reach no further into it can be read anyway.
  const inner = zones.map(zone => inflate(zone, -Math.min(EDGE, (zone[2] - zone[0]) / 4, (zone[3] - zone[1]) / 4)));
  const isOverOthers = dictsAt(page, 'Annots').some(
    other => other !== self && showsSomething(other) && isHidden(other, inner),
  );
  if (isOverOthers || !(page instanceof PDFPageLeaf)) return isOverOthers;

  const place = `${ref} ${zones.join(' ')}`;
  const isDrawn = drawn.get(place) ?? drawsUnder(before, page, [zones, inner], unpack);
  drawn.set(place, isDrawn);
  return isDrawn;
}

async function drawsUnder(
  { root, context }: Pages,
  page: PDFPageLeaf,
  [zones, inner]: readonly [readonly Rect[], readonly Rect[]],
  unpack?: Unpack,
): Promise<boolean> {
  const text = salvagePageText(PDFPage.of(page, root, documentOver(context)), undefined, zones);
  const hidden = [...glyphsUnder(text, zones)].filter(({ glyph }) => glyph.text.trim());
  const leaders = hidden.length ? leadersOf(text) : undefined;
  return hidden.some(item => !leaders?.has(item)) || showsPictureUnder(text, inner, unpack);
}

/** What the lines are made of on which people are meant to sign or write. A single one may be the minus of a number. */
const LEADER = /^[._\u2026\u00b7\u2013\u2014-]$/;
const FEWEST_LEADERS = 4;

function leadersOf({ streams }: PageText): Set<ShownItem> {
  const leaders = new Set<ShownItem>();
  for (const { opText } of streams.values()) {
    for (const { items } of opText.values()) {
      const letters = items.filter(item => typeof item !== 'number').filter(({ glyph }) => glyph.text.trim());
      for (let from = 0, to = 0; from < letters.length; from = to) {
        const sign = letters[from]?.glyph.text ?? '';
        while (letters[to]?.glyph.text === sign) to++;
        if (to - from < FEWEST_LEADERS || !LEADER.test(sign)) continue;
        for (const item of letters.slice(from, to)) leaders.add(item);
      }
    }
  }
  return leaders;
}

const areaOf = ([left, bottom, right, top]: Rect) => (right - left) * (top - bottom);

/** People sign side by side, and have no ruler: of another signature, a margin may be lost. */
function isHidden(annotation: PDFDict, zones: readonly Rect[]): boolean {
  const rect = seenRect(annotation);
  const lost = zones.map(zone => rect && intersect(rect, zone)).filter(part => part !== null);
  if (!rect || !lost.length) return false;
  const area = lost.reduce((sum, part) => sum + areaOf(part), 0);
  return asName(inheritedAt(annotation, 'FT')) !== 'Sig' || area > MARGIN * areaOf(rect);
}

const flagsOf = (annotation: PDFDict | undefined) => numberAt(annotation, 'F') ?? 0;

/** Where an annotation can be seen on an upright page, be it only on paper. */
export function seenRect(annotation: PDFDict | undefined): Rect | null {
  const rect = annotation ? rectOf(annotation) : null;
  const flags = flagsOf(annotation);
  return flags & HIDDEN || (flags & (NO_VIEW | PRINT)) === NO_VIEW ? null : rect && intersect(rect, rect);
}

/** All of its page that a new signature may cover. */
export function zoneOf(widget: PDFDict, page: PDFDict | undefined): Rect | null {
  const rect = seenRect(widget);
  if (!rect || !page) return null;
  const [left, bottom, right, top] = rect;
  const flags = flagsOf(widget);
  const turns = flags & NO_ROTATE && pageRotation({ node: page }) !== 0;
  if (!turns && !(flags & NO_ZOOM)) return rect;
  // A note that doesn't zoom hangs from its upper left corner.
  const reach = Math.max(right - left, top - bottom) / (flags & NO_ZOOM ? SMALLEST_ZOOM : 1);
  return [left - reach, top - reach, left + reach, top + reach];
}

/** Whether an annotation shows something: links and empty fields don't. */
function showsSomething(annotation: PDFDict): boolean {
  const type = nameAt(annotation, 'Subtype');
  return type !== 'Link' && type !== 'Popup' && (type !== 'Widget' || !!objectAt(annotation, 'V'));
}
