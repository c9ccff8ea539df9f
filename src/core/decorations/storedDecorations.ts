import { isRecord, parseJson } from '../../shared/json';
import type { DocumentExtras } from '../document/extras';
import type { HeaderFooterSettings } from './headerFooter';
import type { WatermarkSettings } from './watermark';

type Check = (value: unknown) => boolean;

const text: Check = value => typeof value === 'string';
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
const bands = each(record(each(text, 'left', 'center', 'right')), 'header', 'footer');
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
  text,
  font: maybe(text),
  image: maybe(record({ format: oneOf(/^(png|jpg)$/), base64: text, width: number, height: number })),
  pdf: maybe(record({ name: text, page: number, base64: text, box: listOf(number, 4) })),
  position: maybe(oneOf(/^[tmb][lcr]$/)),
  show: maybe(oneOf(/^(always|screen|print)$/)),
  behind: flag,
  color,
  range,
};
const isWatermark = record({ ...watermark, extra: maybe(listOf(record(watermark))) });

/** From the catalogue's "OPdfDoc". Anyone can write that entry, so no other setting is ever taken from it. */
export function storedDecorations(json: string | undefined): Pick<DocumentExtras, 'headerFooter' | 'watermark'> {
  const parsed = parseJson(json);
  const stored = isRecord(parsed) ? parsed : {};
  return {
    headerFooter: isHeaderFooter(stored.headerFooter) ? (stored.headerFooter as HeaderFooterSettings) : null,
    watermark: isWatermark(stored.watermark) ? (stored.watermark as WatermarkSettings) : null,
  };
}
