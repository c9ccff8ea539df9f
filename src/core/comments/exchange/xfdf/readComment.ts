/*
 * Turns one element of an XFDF file into the fields of a comment. `readXfdfComment` picks a reader
 * by the element's name and hands it the shared fields from `commonIn` and the frame from `rect`;
 * the reader adds or replaces what its kind needs. If the element holds a `record` part, its
 * values are laid over the result last, so they win over what the attributes say. Missing values
 * mostly stay undefined or NaN, since the fields are still to go through `checkedComment`.
 */
import { isRecord, parseJson } from '../../../../shared/json';
import type { Fields } from '../../../document/soundValues';
import { colorOfHex } from '../../../geometry/color';
import { normalizeRect, type Point, type Rect } from '../../../geometry/geometry';
import { quadBoxes, rotationOfQuads } from '../../../geometry/quadPoints';
import { t } from '../../../i18n';
import { nearestDash } from '../../../text/lines/paragraphLayout';
import { type BoxShape, newAnnotationId, type TextMark } from '../../annotation';
import { frameWithin, readDates, saidText, usualRichText } from '../../file/entryValues';
import { YELLOW } from '../../file/readEntries';
import { boxFrame } from '../../file/readShape';
import { backgroundOf, formattedText, isWrapped } from '../../file/readTextBox';
import { lookOf } from '../../file/writtenLook';
import { calloutTipOf, lineEndingOf, lineFromEnds } from '../../shape/lineEnds';
import { standardStampLabel } from '../../stamps';
import { numbersOf } from './numbersOf';
import type { XfdfElement } from './readElements';

/** What a comment of any kind has. */
type Common = ReturnType<typeof commonIn>;
/** `frame` is what it shows itself in. `isOwn` says that this editor has written the file. */
type Read = (common: Common, element: XfdfElement, frame: Rect, isOwn: boolean) => Fields;

/** The editor has comments of this kind. */
export const hasComment = (element: string) => READERS.has(element);

/** A new comment, for `checkedComment`. Its picture or its file is not among its fields. */
export function readXfdfComment(element: XfdfElement, isOwn: boolean, now: string): Fields | undefined {
  const read = READERS.get(element.name);
  if (!read) return undefined;
  const fields = read(commonIn(element, isOwn, now), element, frameOf(element), isOwn);
  // Names of parts are local and in small letters, so the `opdf:record` that `writeXfdfComment`
  // writes is found here without its prefix.
  const record = element.parts.find(({ name }) => name === 'record');
  return record ? withRecord(fields, parseJson(record.text)) : fields;
}

/**
 * The id is new for each call: the element's own `name` is not taken over.
 */
function commonIn(element: XfdfElement, isOwn: boolean, now: string) {
  const { attributes } = element;
  const { author, created, modified, contents } = saidIn(element, now);
  return {
    id: newAnnotationId(),
    author,
    created,
    modified,
    contents,
    // Other programs put the name of their tool there.
    subject: isOwn ? attributes.get('subject') : undefined,
    color: colorAt(element, 'color') ?? YELLOW,
    opacity: numberAt(element, 'opacity'),
    locked: /\blocked\b/.test(attributes.get('flags') ?? ''),
  };
}

/** Of a comment, where XFDF has no word for it. */
const OWN_KEYS = `marked migrated history subject kind ends rotation icon text font fill border fixedWidth
  tip tipStyle knee width`.split(/\s+/);

/** Of the look of a text and its border, the record tells a part. */
function withRecord(fields: Fields, record: unknown): Fields {
  if (!isRecord(record)) return fields;
  // Only the listed keys are taken from the record, so it can't replace the id, the author or the
  // contents. A key that is absent is skipped; one that holds null or false does replace the
  // field.
  const told = OWN_KEYS.flatMap(key => {
    const [value, known] = [record[key], fields[key]];
    if (value === undefined) return [];
    // Two objects are merged, anything else is replaced whole. With a border read as width 2 and a
    // record of `{ color }`, the width stays 2 and only the colour changes.
    return [[key, isRecord(value) && isRecord(known) ? { ...known, ...value } : value]];
  });
  return { ...fields, ...Object.fromEntries(told) };
}

/** Of a comment or an answer. */
export function saidIn(element: XfdfElement, now: string) {
  const { attributes, richText } = element;
  return {
    author: attributes.get('title') ?? '',
    ...readDates(attributes.get('creationdate'), attributes.get('date'), now),
    contents: saidText(longText(element, 'contents'), usualRichText(richText)),
  };
}

/** Some programs write as an element what others write as an attribute. */
const longText = ({ parts, attributes }: XfdfElement, name: string) =>
  parts.find(part => part.name === name)?.text ?? attributes.get(name) ?? '';

const numbersAt = ({ attributes }: XfdfElement, name: string) => numbersOf(attributes.get(name));
/**
 * Undefined if there is no number, which is not the same as 0: a text box with width 0 has no
 * border, one without a width may get one point.
 */
const numberAt = (element: XfdfElement, name: string) => numbersAt(element, name)[0];

function pointsOf(text: string | undefined): Point[] {
  const numbers = numbersOf(text);
  const points: Point[] = [];
  // Numbers are taken in pairs, and an odd one at the end is dropped: 10 20 30 40 50 gives [10,
  // 20] and [30, 40].
  for (let at = 0; at + 1 < numbers.length; at += 2) points.push([numbers[at] as number, numbers[at + 1] as number]);
  return points;
}

/**
 * Takes a colour with or without its `#`. A missing attribute becomes `#undefined`, which is no
 * hex colour either.
 */
const colorAt = ({ attributes }: XfdfElement, name: string) =>
  colorOfHex(`#${attributes.get(name)?.trim().replace('#', '')}`) ?? undefined;

/** Without a frame, it lies nowhere: `checkedComment` refuses what needs it. */
function frameOf(element: XfdfElement): Rect {
  // Missing numbers become NaN and not 0, since 0 would pass for a real place on the page.
  const [x1 = Number.NaN, y1 = Number.NaN, x2 = Number.NaN, y2 = Number.NaN] = numbersAt(element, 'rect');
  return normalizeRect(x1, y1, x2, y2);
}

const innerFrame = (element: XfdfElement, frame: Rect) => frameWithin(frame, numbersAt(element, 'fringe'));

/**
 * The width stays undefined where the file gives none, so that `written` can choose its own
 * default. Only the search for the nearest dash takes it as 1.
 */
function strokeOf(element: XfdfElement) {
  const width = numberAt(element, 'width');
  const dashes = numbersAt(element, 'dashes');
  // Either sign is enough. A dashed shape with clouds has the style `cloudy`, and then only its
  // `dashes` tell that it is dashed.
  const isDashed = dashes.length > 0 || /dash/i.test(element.attributes.get('style') ?? '');
  return { width, dash: isDashed ? nearestDash(dashes, width ?? 1) : undefined };
}

const fillOf = (element: XfdfElement) => colorAt(element, 'interior-color') ?? null;

/**
 * Gives 0 for no clouds, else 1 or 2, so callers can also use it as a yes or no. Only an intensity
 * of exactly 2 counts as 2: a missing one or 1.5 gives 1.
 */
function cloudsOf(element: XfdfElement) {
  if (!/cloud/i.test(element.attributes.get('style') ?? '')) return 0;
  return numberAt(element, 'intensity') === 2 ? 2 : 1;
}

function mark(kind: TextMark['kind'], squiggly?: true): Read {
  return (common, element, frame) => {
    const coords = numbersAt(element, 'coords');
    const quads = quadBoxes(coords);
    // Without usable coordinates, the mark covers the whole frame rather than nothing.
    return { ...common, kind, quads: quads.length ? quads : [frame], rotation: rotationOfQuads(coords), squiggly };
  };
}

/**
 * A note hangs by its upper left corner: y grows upwards on the page, so that is x1 with y2. The
 * icon `Comment` becomes undefined because `noteShape` takes it as the default when it writes.
 */
const note: Read = (common, { attributes }, [x1, , , y2]) => {
  const icon = attributes.get('icon');
  return { ...common, kind: 'note', at: [x1, y2], icon: icon === 'Comment' ? undefined : icon };
};

const fileNote: Read = (common, { attributes }, [x1, , , y2]) => {
  const icon = attributes.get('icon');
  // Any other icon becomes a paperclip here. If this editor wrote the file, the record holds the
  // true icon and puts it back afterwards.
  return { ...common, kind: 'note', at: [x1, y2], icon: icon === 'Graph' || icon === 'Tag' ? icon : 'Paperclip' };
};

const caret: Read = (common, _, [x1, y1, x2, y2]) => {
  // The frame is 0.6 of the size high, and the anchor lies 0.35 of the size above its lower edge.
  // A frame from [100, 200] to [112, 212] gives size 20 and the point [106, 207].
  const size = (y2 - y1) / 0.6;
  return { ...common, kind: 'caret', at: [(x1 + x2) / 2, y1 + 0.35 * size], size };
};

function box(kind: BoxShape['kind']): Read {
  return (common, element, frame) => {
    const { width, dash } = strokeOf(element);
    const cloudy = cloudsOf(element);
    // The frame in the file is not yet the rectangle: `boxFrame` works it out from the inner
    // frame, the clouds and the width, so these are read first.
    const rect = boxFrame(frame, innerFrame(element, frame), cloudy, width);
    return { ...common, kind, rect, width, dash, cloudy, fill: fillOf(element) };
  };
}

const line: Read = (common, element) => {
  const { attributes } = element;
  const [[from], [to]] = [pointsOf(attributes.get('start')), pointsOf(attributes.get('end'))];
  // The head goes with `start` and the tail with `end`, in that order. The ends decide which kind
  // of line it is; where that would be wrong, `shapeOf` has put the true kind into the record.
  const { kind, ends } = lineFromEnds([lineEndingOf(attributes.get('head')), lineEndingOf(attributes.get('tail'))]);
  const { width, dash } = strokeOf(element);
  return { ...common, kind, ends, from, to, width, dash };
};

const ink: Read = (common, element) => {
  const { width, dash } = strokeOf(element);
  // The parts of an element are one flat list, so gestures are found whatever element they lie in.
  // Each gives a stroke of its own, in the order of the file.
  const strokes = element.parts.flatMap(({ name, text }) => (name === 'gesture' ? [pointsOf(text)] : []));
  return { ...common, kind: 'ink', strokes, width, dash };
};

const outline: Read = (common, element) => {
  const intensity = cloudsOf(element);
  // Clouds turn a polygon into a cloud, but a polyline stays one whatever its style says.
  const kind = element.name === 'polyline' ? 'polyline' : intensity ? 'cloud' : 'polygon';
  const points = pointsOf(longText(element, 'vertices'));
  const { width, dash } = strokeOf(element);
  return { ...common, kind, points, width, dash, intensity, fill: fillOf(element) };
};

/** A text box or a callout. */
const written: Read = (common, element, frame, isOwn) => {
  const { attributes } = element;
  const richText = usualRichText(element.richText);
  // Both `center` and `centered` are understood. `left` is passed on as undefined because
  // `placedText` also writes it for justified text, whose true alignment stands in the default
  // style.
  const side = attributes.get('justification');
  const { fontSize, color, font, borderColor, align } = lookOf({
    defaultAppearance: longText(element, 'defaultappearance'),
    defaultStyle: longText(element, 'defaultstyle'),
    richText,
    align: side === 'right' ? 'right' : side?.startsWith('center') ? 'center' : undefined,
  });
  const { contents, runs } = formattedText(common.contents, richText);
  // What follows `common` replaces it: the colour of the letters comes from their look, because
  // the `color` attribute of this element names the background.
  const box = {
    ...common,
    contents,
    runs,
    color,
    fontSize,
    font,
    rect: innerFrame(element, frame) ?? frame,
    rotation: numberAt(element, 'rotation') ?? 0,
    text: { align },
    fill: backgroundOf(colorAt(element, 'color'), color),
  };

  const { width, dash } = strokeOf(element);
  // The first point is the tip; the others lead from there to the box.
  const [tip, ...leader] = pointsOf(attributes.get('callout'));
  // Two points make a callout. In a file of this editor the intent is enough, because a callout
  // without a leader has its tip in the record.
  if (leader.length || (isOwn && attributes.get('intent') === 'FreeTextCallout')) {
    const frameStyle = cloudsOf(element) ? 'cloudy' : width === 0 ? 'none' : 'solid';
    const tipStyle = calloutTipOf(attributes.get('head'));
    // Three points have a knee between the tip and the box, two have none. If there is no frame,
    // the width read here is 0, and the record brings back the true one.
    return { ...box, kind: 'callout', width, dash, tip, tipStyle, frameStyle, knee: leader.length > 1 };
  }
  // Where nothing is said of its width, readers draw a border of one point.
  const border = { width: width ?? (isOwn ? 0 : 1), dash, color: borderColor };
  // A width of 0 gives `false` instead of a border. For a file of this editor the wrapping isn't
  // guessed from the box: the record tells `fixedWidth`.
  return { ...box, kind: 'freetext', border: border.width > 0 && border, fixedWidth: !isOwn && isWrapped(box) };
};

const stamp: Read = (common, element, rect) => {
  const { attributes } = element;
  // The label is read from the `subject` attribute itself, as `common.subject` is undefined for
  // files of other programs. The true subject of a stamp comes back from the record. The sublabel
  // is found with any prefix, because attributes are matched by their full names.
  return {
    ...common,
    kind: 'stamp',
    rect,
    rotation: numberAt(element, 'rotation'),
    label: stampLabel(attributes.get('subject')?.trim() ?? '', attributes.get('icon') ?? ''),
    sublabel: [...attributes].find(([name]) => /(?:^|:)sublabel$/.test(name))?.[1],
    // Its label stands in that place.
    subject: undefined,
  };
};

/** Some programs call every stamp so. */
const SAYS_NOTHING = /^(?:stamp|tampon)?$/i;

/**
 * Tries the subject, then a standard stamp for the icon, then the icon's name as words: an
 * unlisted `PaidInFull` gives `PAID IN FULL`. An empty icon leaves an empty string, hence `||`
 * before the last default.
 */
function stampLabel(subject: string, icon: string): string {
  if (!SAYS_NOTHING.test(subject)) return subject;
  const standard = standardStampLabel(icon);
  if (standard) return t(standard);
  return icon.replace(/(?<=\p{Ll})(?=\p{Lu})/gu, ' ').toUpperCase() || t('TAMPON');
}

/**
 * The fields of a comment for elements of each kind; the others have none. `common` comes first: after other fields, it
 * takes several times as long to copy.
 */
const READERS: ReadonlyMap<string, Read> = new Map<string, Read>([
  ['highlight', mark('highlight')],
  ['underline', mark('underline')],
  ['squiggly', mark('underline', true)],
  ['strikeout', mark('strikeout')],
  ['text', note],
  ['fileattachment', fileNote],
  ['caret', caret],
  ['freetext', written],
  ['square', box('rectangle')],
  ['circle', box('ellipse')],
  ['line', line],
  ['ink', ink],
  ['polygon', outline],
  ['polyline', outline],
  ['stamp', stamp],
]);
