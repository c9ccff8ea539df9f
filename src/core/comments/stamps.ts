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

const labelWidth = (label: string) => measureText(label, LABEL_SIZE, true);
const sublabelWidth = (sublabel: string | undefined) => (sublabel ? measureText(sublabel, SUBLABEL_SIZE) : 0);

export const textStampSize = (label: string, sublabel?: string): Size => ({
  width: Math.max(labelWidth(label), sublabelWidth(sublabel)) + 20,
  height: sublabel ? 42 : 32,
});

/** What a frame has for its text along one side. */
const roomIn = (side: number) => Math.max(side - 8, side / 2);

interface StampLine {
  x: number;
  y: number;
  size: number;
}

/**
 * Where the lines of a text stamp begin, from the lower left corner of its upright frame, and how large their letters are
 * to fill it and stay within.
 */
export function stampLayout(label: string, sublabel: string | undefined, width: number, height: number) {
  const usual = textStampSize(label, sublabel);
  const growth = Math.max(1, Math.min(width / usual.width, height / usual.height));
  const grown = ({ x, y, size }: StampLine): StampLine => ({ x: x * growth, y: y * growth, size: size * growth });
  const lines = layoutWithin(label, sublabel, width / growth, height / growth);
  return { label: grown(lines.label), ...(lines.sublabel && { sublabel: grown(lines.sublabel) }) };
}

/** With the usual letters, or smaller ones. */
function layoutWithin(
  label: string,
  sublabel: string | undefined,
  width: number,
  height: number,
): { label: StampLine; sublabel?: StampLine } {
  const room = roomIn(height);
  const lower = Math.min(1, room / (sublabel ? TWO_LINES : CAPITALS * LABEL_SIZE));
  const lineOf = (size: number, textWidth: number) => {
    const smaller = Math.min(lower, roomIn(width) / textWidth);
    return { x: (width - textWidth * smaller) / 2, size: size * smaller };
  };
  const line = lineOf(LABEL_SIZE, labelWidth(label));
  const capitals = CAPITALS * line.size;
  if (!sublabel) return { label: { ...line, y: (height - capitals) / 2 } };
  const edge = (height - room) / 2 + 4 * lower;
  return {
    label: { ...line, y: height - edge - capitals },
    sublabel: { ...lineOf(SUBLABEL_SIZE, sublabelWidth(sublabel)), y: edge },
  };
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
