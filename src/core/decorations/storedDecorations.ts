import { isRecord, parseJson } from '../../shared/json';
import type { DocumentExtras } from '../document/extras';
import type { HeaderFooterSettings } from './headerFooter';
import { validWatermark } from './validWatermark';
import type { WatermarkSettings } from './watermark';

type Check = (value: unknown) => boolean;

const text: Check = value => typeof value === 'string';
/** Templates are drawn on every page, so they may not be longer. */
export const LONGEST_TEMPLATE = 10_000;
const template: Check = value => typeof value === 'string' && value.length <= LONGEST_TEMPLATE;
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
const span = { from: number, to: number };
const range = record({ ...span, parity: maybe(oneOf(/^(odd|even)$/)), more: maybe(listOf(record(span))) });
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
  const given = named && withFiles(named, fileAt);
  const watermark = validWatermark(given) ?? null;
  const isWhole =
    (!headerFooter || isHeaderFooter(headerFooter)) && (!given || (watermark && drawsAll(given, watermark)));
  return {
    headerFooter: isWhole ? (withoutNulls(headerFooter) as HeaderFooterSettings | null) : null,
    watermark: isWhole ? watermark : null,
  };
}

/** Whether nothing that pages show was left out or cut when the settings were read. */
function drawsAll(given: unknown, read: WatermarkSettings): boolean {
  const { text, pdf, extra } = isRecord(given) ? given : {};
  const further = Array.isArray(extra) ? extra : [];
  return (
    (read.kind === 'text' ? (text ?? '') === read.text : !pdf === !read.pdf) &&
    further.length === (read.extra?.length ?? 0) &&
    further.every((item, index) => drawsAll(item, read.extra?.[index] as WatermarkSettings))
  );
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
