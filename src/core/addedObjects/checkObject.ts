// Added objects come from any file, the clipboard and other windows: nothing in them can be taken for granted.
import { clamp } from '../../shared/clamp';
import { compact, unlessEmpty } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import type { BinaryId } from '../document/binaries';
import {
  color,
  type Fields,
  lined,
  listOf,
  nameIn,
  numberOr,
  point,
  positive,
  quarterTurn,
  rect,
  shownText,
  text,
} from '../document/soundValues';
import { DEFAULT_TEXT_STYLE, SPAN_KEYS, type TextSpan, type TextStyle } from '../textStyle/textStyle';
import type { AddedImage, AddedObject, AddedObjectKind, AddedShape, AddedText } from './addedObject';
import { isPathShape, SHAPE_KINDS } from './shapes';

/** To lay out more would hold the page up, and nobody types so much into one frame. */
export const MOST_LETTERS = 50_000;
const MOST_SPANS = 1000;

/** What a picture is called here of which a record holds these entries; nothing when it can't be had. */
export type PictureOf = (held: Fields) => BinaryId | undefined;

/** A part of a text can take away what its frame has. */
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
const nonZero = (value: unknown, most: number) => clamp(numberOr(value, 0), -most, most) || undefined;

const STYLE: { [Key in keyof TextStyle]-?: (value: unknown) => TextStyle[Key] | undefined } = {
  family: shownText,
  size: value => positive(value, 0) || undefined,
  bold: flag,
  italic: flag,
  color,
  lineHeight: value => positive(value, 0) || undefined,
  charSpacing: value => nonZero(value, 1000),
  hScale: value => positive(value, 0) || undefined,
  align: value => nameIn({ left: 1, center: 1, right: 1, justify: 1 }, value),
  script: value => nameIn({ super: 1, sub: 1 }, value),
  underline: flag,
  underlineStyle: value => nameIn({ single: 1, double: 1, thick: 1, dotted: 1, dashed: 1 }, value),
  strike: flag,
  outline: flag,
  outlineColor: color,
};

const readStyle = <Key extends keyof TextStyle>(value: unknown, keys: readonly Key[]) =>
  compact(
    Object.fromEntries(keys.map(key => [key, isRecord(value) ? STYLE[key](value[key]) : undefined])) as {
      [Each in Key]?: TextStyle[Each];
    },
  );

const checkedTextStyle = (value: unknown): TextStyle => ({
  ...DEFAULT_TEXT_STYLE,
  ...readStyle(value, Object.keys(STYLE) as (keyof TextStyle)[]),
});

function span(value: unknown, length: number): TextSpan | undefined {
  const { start, end, style } = isRecord(value) ? value : {};
  const [from, to] = [start, end].map(at => clamp(Math.round(numberOr(at, 0)), 0, length)) as [number, number];
  return to > from ? { start: from, end: to, style: readStyle(style, SPAN_KEYS) } : undefined;
}

type Own<Kind extends AddedObject> = Omit<Kind, 'id' | 'kind' | 'rect' | 'rotation'>;

function writtenText(fields: Fields): Own<AddedText> | undefined {
  const written = lined(fields.text);
  const spans = listOf(fields.spans, value => span(value, written.length));
  if (!written.trim() || written.length > MOST_LETTERS || spans.length > MOST_SPANS) return undefined;
  return { text: written, style: checkedTextStyle(fields.style), spans: unlessEmpty(spans) };
}

function image(fields: Fields, pictureOf: PictureOf): Own<AddedImage> | undefined {
  const binary = pictureOf(fields);
  if (!binary) return undefined;
  return {
    format: fields.format === 'png' ? 'png' : 'jpg',
    binary,
    opacity: opacity(fields),
    ...(fields.isCover === true && { isCover: true }),
  };
}

function shape(fields: Fields): Own<AddedShape> | undefined {
  const kind = nameIn(SHAPE_KINDS, fields.shape);
  if (!kind) return undefined;
  return {
    shape: kind,
    width: isThinFill(fields) ? 0 : positive(fields.width, 1),
    stroke: color(fields.stroke),
    fill: color(fields.fill),
    points: isPathShape(kind) ? unlessEmpty(listOf(fields.points, point)) : undefined,
    opacity: opacity(fields),
  };
}

/** The rules of tables are boxes without a line, for which a line would leave no room. */
function isThinFill(fields: Fields) {
  const [x1, y1, x2, y2] = rect(fields.rect) ?? [0, 0, 0, 0];
  return !color(fields.stroke) && (fields.width === 0 || Math.min(x2 - x1, y2 - y1) <= positive(fields.width, 1));
}

const opacity = (fields: Fields) => clamp(numberOr(fields.opacity, 1), 0, 1);

const READERS: Readonly<Record<AddedObjectKind, (fields: Fields, pictureOf: PictureOf) => object | undefined>> = {
  text: writtenText,
  image,
  shape,
};

/** The object that a stored value holds. Nothing for one that lacks its place, its text or its picture. */
export function checkedObject(
  value: unknown,
  pictureOf: PictureOf = ({ binary }) => shownText(binary),
): AddedObject | undefined {
  const fields = isRecord(value) ? value : {};
  const [kind, frame] = [nameIn(READERS, fields.kind), rect(fields.rect)];
  const own = kind && frame && READERS[kind](fields, pictureOf);
  if (!own || !text(fields.id)) return undefined;
  return compact({
    id: text(fields.id),
    kind,
    rect: frame,
    rotation: quarterTurn(fields.rotation),
    ...own,
  }) as AddedObject;
}
