import { clamp } from '../../shared/clamp';
import { compact, unlessEmpty } from '../../shared/compact';
import { isRecord, oneOf } from '../../shared/json';
import type { Base64Image } from '../document/base64Image';
import type { Rgb } from '../geometry/color';
import type { Rect } from '../geometry/geometry';
import { ALL_PAGES, type PageRange } from './pageRange';
import type { Position } from './position';
import { DEFAULT_WATERMARK, type WatermarkPdfPage, type WatermarkSettings } from './watermark';

export const POSITIONS = ['tl', 'tc', 'tr', 'ml', 'mc', 'mr', 'bl', 'bc', 'br'] as const satisfies Position[];

/** No text of a watermark is longer. */
export const MOST_LETTERS = 500;
/** Beside the main one. All are drawn on every page. */
const MOST_FURTHER = 99;

/**
 * The one reader of watermarks that come from a file or from what was stored: each value within its bounds, with the
 * default of what is missing. Nothing for what can't be used. `depth` is 1 for a further watermark of a set.
 */
export function validWatermark(given: unknown, depth: 0 | 1 = 0): WatermarkSettings | undefined {
  if (!isRecord(given)) return undefined;
  const { kind, text, font } = given;
  const image = validImage(given.image);
  if (kind !== 'text' && !(kind === 'image' && image)) return undefined;

  const usual = DEFAULT_WATERMARK;
  // Always in this order: files tell by the text of the settings whether a page has to be drawn anew.
  return compact({
    kind,
    text: typeof text === 'string' ? text.slice(0, MOST_LETTERS) : '',
    size: num(given.size, 4, 1000) ?? usual.size,
    color: colorOf(given.color) ?? usual.color,
    image,
    scale: num(given.scale, 0.01, 1) ?? usual.scale,
    opacity: num(given.opacity, 0, 1) ?? usual.opacity,
    angle: num(given.angle, -360, 360) ?? usual.angle,
    behind: given.behind === true,
    range: validRange(given.range),
    position: word(given.position, POSITIONS),
    show: word(given.show, ['always', 'screen', 'print']),
    font: typeof font === 'string' && font.length <= 100 ? font : undefined,
    bold: flag(given.bold),
    italic: flag(given.italic),
    outline: flag(given.outline),
    dx: num(given.dx, -2000, 2000),
    dy: num(given.dy, -2000, 2000),
    cover: flag(given.cover),
    mirrorEven: flag(given.mirrorEven),
    jitter: flag(given.jitter),
    across: flag(given.across),
    extra: depth === 0 ? furtherOf(given.extra) : undefined,
    pdf: pdfOf(given.pdf),
  }) as WatermarkSettings;
}

const num = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, least, most) : undefined;
const whole = (value: unknown, least: number, most: number, usual: number) =>
  Math.round(num(value, least, most) ?? usual);
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
const word = <Word extends string>(value: unknown, words: readonly Word[]) =>
  oneOf(words)(value) ? (value as Word) : undefined;

/** The search for another letter needs no memory, however long the text. */
const base64 = (value: unknown) =>
  typeof value === 'string' && value && !/[^A-Za-z0-9+/=\s]/.test(value) ? value : undefined;

const numbers = (value: unknown, length: number) =>
  Array.isArray(value) && value.length === length && value.every(Number.isFinite) ? (value as number[]) : undefined;

const colorOf = (value: unknown) => numbers(value, 3)?.map(part => clamp(part, 0, 1)) as Rgb | undefined;

export function validImage(value: unknown): Base64Image | undefined {
  if (!isRecord(value)) return undefined;
  const [format, data] = [word(value.format, ['png', 'jpg']), base64(value.base64)];
  if (!format || !data) return undefined;
  const side = (length: unknown) => num(length, 1, 100_000) ?? 1;
  return { format, base64: data, width: side(value.width), height: side(value.height) };
}

const spanOf = ({ from, to }: Record<string, unknown>) => ({
  from: whole(from, 0, 1_000_000, ALL_PAGES.from),
  to: whole(to, 0, 1_000_000, ALL_PAGES.to),
});

export function validRange(value: unknown): PageRange {
  const { from, to, parity, more } = isRecord(value) ? value : {};
  return compact({
    ...spanOf({ from, to }),
    parity: word(parity, ['odd', 'even']),
    more: Array.isArray(more) ? unlessEmpty(more.filter(isRecord).map(spanOf)) : undefined,
  }) as PageRange;
}

function pdfOf(value: unknown): WatermarkPdfPage | undefined {
  if (!isRecord(value)) return undefined;
  const { name, page, marked } = value;
  const [data, box] = [base64(value.base64), numbers(value.box, 4)];
  if (!data || !box) return undefined;
  return {
    name: typeof name === 'string' ? name : '',
    page: whole(page, 1, 1_000_000, 1),
    base64: data,
    box: box as unknown as Rect,
    ...(marked === true && { marked }),
  };
}

const furtherOf = (value: unknown) =>
  Array.isArray(value)
    ? unlessEmpty(value.slice(0, MOST_FURTHER).flatMap(item => validWatermark(item, 1) ?? []))
    : undefined;
