// How stamps are chosen and made. Labels are French: `findStamp` translates them.
import { withoutAccents } from '../../shared/withoutAccents';
import type { BinaryId } from '../document/binaries';
import type { Rgb } from '../geometry/color';
import type { Point, Rect, Size } from '../geometry/geometry';
import { rectAroundCenter } from '../geometry/viewGeometry';
import { coreLocale, french, t } from '../i18n';
import { latin1Bytes } from '../pdf/strings';
import type { Common, Stamp, StampImage } from './annotation';
import type { CustomStamp } from './customStamp';
import type { StampModel } from './stampModels';
import { STAMP_PRESETS } from './stampPresets';
import { measureText } from './text/textFrame';

/** Who stamps. */
export interface Identity {
  stampModel: StampModel;
  organization?: string;
  department?: string;
  address?: string;
  email?: string;
  phone?: string;
  /** A short name, such as initials. */
  initials?: string;
  initials2?: string;
}

/** A stamp that can be put on pages. */
export interface StampDesign {
  id: string;
  label: string;
  /** Of a text stamp. */
  color?: Rgb;
  /** The stamp gets a second line when it is placed. */
  dynamic?: boolean;
  /** Of that line, instead of the user's own. */
  model?: StampModel;
  /** In place of the text; its size is in points. */
  image?: StampImage & Size;
}

/** Of one of the user's own. `keep` takes its picture. */
export function stampDesign({ image, ...stamp }: CustomStamp, keep: (bytes: Uint8Array) => BinaryId): StampDesign {
  if (!image) return stamp;
  const { base64, ...picture } = image;
  return { ...stamp, image: { ...picture, binary: keep(latin1Bytes(atob(base64))) } };
}

/** Ready to be placed. The first of ours stands for one that is gone. */
export function findStamp(id: string, own: readonly StampDesign[] = []): StampDesign {
  const preset = STAMP_PRESETS.find(stamp => stamp.id === id);
  const chosen = preset ? undefined : own.find(stamp => stamp.id === id);
  const standard = preset ?? STAMP_PRESETS[0];
  return chosen ?? { ...standard, label: t(standard.label) };
}

/** The stamps that PDF readers know by name, and draw themselves. */
export const STANDARD_STAMPS = [
  { label: french('APPROUVÉ'), icon: 'Approved' },
  { label: french('REJETÉ'), icon: 'NotApproved' },
  { label: french('BROUILLON'), icon: 'Draft' },
  { label: french('CONFIDENTIEL'), icon: 'Confidential' },
  { label: french('FINAL'), icon: 'Final' },
  { label: french('EXPÉRIMENTAL'), icon: 'Experimental' },
  { label: french('EXPIRÉ'), icon: 'Expired' },
  { label: french('EN L’ÉTAT'), icon: 'AsIs' },
  { label: french('VENDU'), icon: 'Sold' },
  { label: french('TRÈS SECRET'), icon: 'TopSecret' },
  { label: french('POUR COMMENTAIRE'), icon: 'ForComment' },
  { label: french('DIFFUSION PUBLIQUE'), icon: 'ForPublicRelease' },
  { label: french('DIFFUSION RESTREINTE'), icon: 'NotForPublicRelease' },
  { label: french('SERVICE'), icon: 'Departmental' },
] as const;

/** In French, from its name in a file: "Approved", "#Draft", "SBSold" or "#DFinal". */
export function standardStampLabel(name: string): string | undefined {
  const plain = name.replace(/^#/, '').toLowerCase();
  // "Draft" itself begins with a prefix.
  const names = [plain, plain.replace(/^(?:sb|sh|d)/, '')];
  return STANDARD_STAMPS.find(({ icon }) => names.includes(icon.toLowerCase()))?.label;
}

/** The name under which other programs may know a stamp. */
export function stampIcon(label: string): string {
  const standard = STANDARD_STAMPS.find(stamp => stamp.label === label || t(stamp.label) === label);
  return standard?.icon ?? (withoutAccents(label).replace(/[^A-Za-z0-9]/g, '') || 'Stamp');
}

const joined = (parts: readonly (string | undefined)[], separator = ' · ') =>
  parts.flatMap(part => part?.trim() || []).join(separator);

/** The second line of a dynamic stamp. */
export function stampSublabel(
  author: string,
  time: Date,
  model: StampModel = 'dateTimeAuthor',
  identity: Partial<Identity> = {},
): string {
  const { department, organization, initials, initials2 } = identity;
  const date = time.toLocaleDateString(coreLocale());
  const hour = time.toLocaleTimeString(coreLocale(), { hour: '2-digit', minute: '2-digit' });
  const dateTime = t('{d} à {t}', { d: date, t: hour });
  switch (model) {
    case 'date':
      return date;
    case 'dateTime':
      return dateTime;
    case 'dateAuthor':
      return joined([date, author]);
    case 'authorOrg':
      return joined([author, joined([department, organization], ', ')]) || date;
    case 'initialsDate':
      return joined([initials, date]);
    case 'initials2Date':
      return joined([initials2?.trim() || initials, date]);
    default:
      return joined([dateTime, author]);
  }
}

/** The second line as a stamp gets it now, for which the user's own model is the usual one. */
export function stampLine(author: string, time: Date, identity: Identity, model = identity.stampModel): string {
  return stampSublabel(author, time, model, {
    ...identity,
    initials: identity.initials?.trim() || initialsOf(author),
  });
}

/** A short identifier for a name: "Jean-Marc Petit" gives "JMP". */
export const initialsOf = (name: string) =>
  name
    .split(/[\s-]+/)
    .flatMap(part => Array.from(part)[0]?.toUpperCase() ?? [])
    .slice(0, 4)
    .join('');

const LABEL_SIZE = 18;
const SUBLABEL_SIZE = 8;
/** As a part of the text size. */
const CAPITALS = 0.72;
/** The height that two lines need within their frame. */
const TWO_LINES = 30;

/** In points: of lines that follow each other, and of the longest one in a stamp that nobody has resized. */
const [LINE_STEP, WIDEST] = [21, 260];

const labelWidth = (label: string) => measureText(label, LABEL_SIZE, true);
const sublabelWidth = (sublabel: string | undefined) => (sublabel ? measureText(sublabel, SUBLABEL_SIZE) : 0);
const widthOf = (lines: readonly string[]) => Math.max(...lines.map(labelWidth));

function wrapped(words: readonly string[], width: number): string[] {
  const lines: string[] = [];
  for (const word of words) {
    const line = lines.length ? `${lines.at(-1)} ${word}` : word;
    if (lines.length && labelWidth(line) <= width) lines[lines.length - 1] = line;
    else lines.push(word);
  }
  return lines;
}

/** A long text in as few lines as `width` allows, all about as long. */
function linesWithin(label: string, width: number): string[] {
  if (labelWidth(label) <= width) return [label];
  const words = label.split(/\s+/).filter(Boolean);
  const fewest = wrapped(words, width);
  let lines = fewest;
  for (let narrower = widthOf(fewest) - 1; lines.length === fewest.length; narrower = widthOf(lines) - 1) {
    const next = wrapped(words, narrower);
    if (next.length > fewest.length || widthOf(next) > narrower) break;
    lines = next;
  }
  return lines;
}

const sizeOf = (lines: readonly string[], sublabel: string | undefined): Size => ({
  width: Math.max(widthOf(lines), sublabelWidth(sublabel)) + 20,
  height: (sublabel ? 42 : 32) + (lines.length - 1) * LINE_STEP,
});

export const textStampSize = (label: string, sublabel?: string): Size => sizeOf(linesWithin(label, WIDEST), sublabel);

/** What a frame has for its text along one side. */
const roomIn = (side: number) => Math.max(side - 8, side / 2);

interface StampLine {
  text: string;
  x: number;
  y: number;
  size: number;
}

/**
 * Where the lines of a text stamp begin, from the lower left corner of its upright frame, and how large their letters are
 * to fill it and stay within. The label takes several lines where one would have smaller letters than usual.
 */
export function stampLayout(label: string, sublabel: string | undefined, width: number, height: number) {
  let best = layoutOf([label], sublabel, width, height);
  const sizeIn = ({ label: [line] }: typeof best) => line?.size ?? 0;
  const most = sizeIn(best) < LABEL_SIZE ? Math.floor(height / (LINE_STEP / 4)) : 1;
  for (let count = 2, lines = [label]; count <= most; count++) {
    const before = lines.length;
    lines = linesWithin(label, widthOf(lines) - 1);
    if (lines.length === before) break;
    const next = layoutOf(lines, sublabel, width, height);
    if (sizeIn(next) > sizeIn(best)) best = next;
  }
  return best;
}

function layoutOf(lines: readonly string[], sublabel: string | undefined, width: number, height: number) {
  const usual = sizeOf(lines, sublabel);
  const growth = Math.max(1, Math.min(width / usual.width, height / usual.height));
  const grown = ({ text, x, y, size }: StampLine): StampLine => ({
    text,
    x: x * growth,
    y: y * growth,
    size: size * growth,
  });
  const placed = layoutWithin(lines, sublabel, width / growth, height / growth);
  return { label: placed.label.map(grown), ...(placed.sublabel && { sublabel: grown(placed.sublabel) }) };
}

/** With the usual letters, or smaller ones. */
function layoutWithin(
  lines: readonly string[],
  sublabel: string | undefined,
  width: number,
  height: number,
): { label: StampLine[]; sublabel?: StampLine } {
  const room = roomIn(height);
  const further = (lines.length - 1) * LINE_STEP;
  const lower = Math.min(1, room / ((sublabel ? TWO_LINES : CAPITALS * LABEL_SIZE) + further));
  const fitting = (textWidth: number) => Math.min(lower, roomIn(width) / textWidth);
  const lineOf = (text: string, size: number, textWidth: number, smaller: number) => ({
    text,
    x: (width - textWidth * smaller) / 2,
    size: size * smaller,
  });
  const smaller = fitting(widthOf(lines));
  const capitals = CAPITALS * LABEL_SIZE * smaller;
  const edge = (height - room) / 2 + 4 * lower;
  const first = sublabel ? height - edge - capitals : (height - capitals + further * smaller) / 2;
  const label = lines.map((text, rank) => ({
    ...lineOf(text, LABEL_SIZE, labelWidth(text), smaller),
    y: first - rank * LINE_STEP * smaller,
  }));
  if (!sublabel) return { label };
  const below = sublabelWidth(sublabel);
  return { label, sublabel: { ...lineOf(sublabel, SUBLABEL_SIZE, below, fitting(below)), y: edge } };
}

/** In points. */
const LARGEST_PICTURE: Size = { width: 200, height: 120 };

/**
 * A stamp placed upright on a page that is shown turned by `rotation`: around a point, or in the rectangle that the user
 * has drawn. `base` tells who stamps and when, and that stays in its second line.
 */
export function stampAnnotation(
  { label, image, color = [0, 0, 0], dynamic, model }: StampDesign,
  base: Common,
  identity: Identity,
  center: Point,
  rotation: number,
  drawn?: Rect,
): Stamp {
  const frame = ({ width, height }: Size) => drawn ?? rectAroundCenter(center, width, height, rotation);
  const stamp = { ...base, opacity: 1, kind: 'stamp', rotation, label } as const;
  if (image) {
    const { width, height, ...picture } = image;
    const scale = Math.min(LARGEST_PICTURE.width / width, LARGEST_PICTURE.height / height, 1);
    return { ...stamp, rect: frame({ width: width * scale, height: height * scale }), image: picture };
  }
  const sublabel = dynamic ? stampLine(base.author, new Date(base.created), identity, model) : undefined;
  return { ...stamp, color, rect: frame(textStampSize(label, sublabel)), ...(sublabel && { sublabel }) };
}
