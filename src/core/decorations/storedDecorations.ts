import { isRecord, parseJson } from '../../shared/json';
import type { DocumentExtras } from '../document/extras';
import type { HeaderFooterSettings } from './headerFooter';
import type { WatermarkSettings } from './watermark';

type Check = (value: unknown) => boolean;

const text: Check = value => typeof value === 'string';
/** They are drawn on every page. */
export const LONGEST_TEMPLATE = 10_000;
const template: Check = value => typeof value === 'string' && value.length <= LONGEST_TEMPLATE;
const MOST_WATERMARKS = 100;
const number: Check = Number.isFinite;
const flag: Check = value => typeof value === 'boolean';
const maybe =
  (check: Check): Check =>
  value =>
    value === undefined || value === null || check(value);
const oneOf =
  (pattern: RegExp): Check =>
  value =>
    typeof value === 'string' && pattern.test(value);
const listOf =
  (check: Check, length?: number): Check =>
  value =>
    Array.isArray(value) && (length ?? value.length) === value.length && value.every(check);
const record =
  (fields: Record<string, Check>): Check =>
  value =>
    isRecord(value) && Object.entries(fields).every(([key, check]) => check(value[key]));
const each = (check: Check, ...keys: string[]) => Object.fromEntries(keys.map(key => [key, check]));

const color = listOf(number, 3);
const range = record({ from: number, to: number, parity: maybe(oneOf(/^(odd|even)$/)) });
const bands = each(record(each(template, 'left', 'center', 'right')), 'header', 'footer');
const texts = { ...bands, ...each(maybe(record(bands)), 'firstPage', 'evenPages') };
// A counter is padded to its digits.
const digits: Check = value => number(value) && (value as number) <= 100;
const counter = record({ prefix: text, start: number, digits, suffix: maybe(text) });

export const isHeaderFooter = record({
  ...texts,
  ...each(number, 'size', 'margin'),
  ...each(maybe(number), 'marginTop', 'marginBottom'),
  ...each(maybe(flag), 'bold', 'italic'),
  ...each(maybe(text), 'font', 'dateFormat'),
  sections: maybe(listOf(record({ ...texts, start: number, linked: maybe(flag) }))),
  bates: counter,
  batesMore: maybe(listOf(counter)),
  color,
  range,
});

const watermark = {
  ...each(number, 'size', 'scale', 'opacity', 'angle'),
  ...each(maybe(number), 'dx', 'dy'),
  ...each(maybe(flag), 'bold', 'italic', 'outline', 'cover', 'mirrorEven', 'jitter'),
  kind: oneOf(/^(text|image)$/),
  text: template,
  font: maybe(text),
  image: maybe(record({ format: oneOf(/^(png|jpg)$/), base64: text, width: number, height: number })),
  pdf: maybe(record({ name: text, page: number, base64: text, box: listOf(number, 4) })),
  position: maybe(oneOf(/^[tmb][lcr]$/)),
  show: maybe(oneOf(/^(always|screen|print)$/)),
  behind: flag,
  color,
  range,
};
const isWatermark = record({
  ...watermark,
  extra: maybe(value => listOf(record(watermark))(value) && (value as unknown[]).length < MOST_WATERMARKS),
});

/**
 * From the catalogue's "OPdfDoc": both settings or none, since pages are drawn anew from what was read. Anyone can write
 * that entry, so no other setting is ever taken from it. `fileAt` gives in base64 what the text only names.
 */
export function storedDecorations(
  json: string | undefined,
  fileAt: (name: string) => string | undefined,
): Pick<DocumentExtras, 'headerFooter' | 'watermark'> {
  const parsed = parseJson(json);
  const { headerFooter = null, watermark: named = null } = isRecord(parsed) ? parsed : {};
  const watermark = named && withFiles(named, fileAt);
  const isWhole = (!headerFooter || isHeaderFooter(headerFooter)) && (!watermark || isWatermark(watermark));
  return {
    headerFooter: isWhole ? (withoutNulls(headerFooter) as HeaderFooterSettings | null) : null,
    watermark: isWhole ? (withoutNulls(watermark) as WatermarkSettings | null) : null,
  };
}

function withFiles(item: unknown, fileAt: (name: string) => string | undefined): unknown {
  if (!isRecord(item)) return item;
  const held = ['image', 'pdf'].flatMap(key => {
    const value = item[key];
    if (!isRecord(value) || typeof value.file !== 'string') return [];
    const { file, ...rest } = value;
    return [[key, { ...rest, base64: fileAt(file as string) }]];
  });
  const { extra } = item;
  const further = Array.isArray(extra) && { extra: extra.map(other => withFiles(other, fileAt)) };
  return { ...item, ...Object.fromEntries(held), ...further };
}

/** In the model, what says nothing is absent. */
function withoutNulls(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutNulls);
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, item]) => (item === null ? [] : [[key, withoutNulls(item)]])),
  );
}
