// The places to fill in that a form writes as text: "Nom : ______", "☐ Oui".

import { groupBy } from '../../../shared/groupBy';
import { type Matrix, type Rect, unionOf } from '../../geometry/geometry';
import { helveticaWidth } from '../../pdfFonts/helveticaWidth';
import { type LabelWord, labelAfter, labelBefore } from './labels';

export interface TextItem {
  str: string;
  transform: Matrix;
  width: number;
  height: number;
}

export interface TextPlace {
  isBox: boolean;
  rect: Rect;
  label: string;
  /** Only a stroke parts it from the next one. */
  isOfDate?: boolean;
}

const BOXES = '☐□❑❒◻⬜▢';
const BOX = new RegExp(`[${BOXES}]`, 'gu');
const RUN = /_{4,}|\.{8,}|…{3,}/u;
/** The dots only lead to it, as to the page numbers of a table of contents, or to the letter of a row. */
const NUMBER_NEXT = /^[^\p{L}_☐□❑❒◻⬜▢]*(?:\d|\p{Lu}(?:\(\p{L}\))?\s*(?:\d|$))/u;
const DOTS = /(?:[.…]\s*){3,}/gu;
/** "__/__/____": its parts are short, and mean one answer. */
const DATE = /(?:_{2,}|[.…]{3,}|…+)(?:\s?\/\s?(?:_{2,}|[.…]{3,}|…+)){2}/u;
const PLACES = new RegExp(`${DATE.source}|${RUN.source}`, 'gu');
const PLACE = new RegExp(`${DATE.source}|${RUN.source}|${BOX.source}`, 'u');
const LEAST_WIDTH = 30;
const TOUCHING = 3;

const sizeOf = ({ height, transform }: TextItem) => height || Math.abs(transform[3]) || 10;
/** Scans are often a little askew. */
const isLevel = ({ str, transform: [a, b] }: TextItem) => str !== '' && a > 0 && Math.abs(b) < 0.1 * a;

/** Where a character begins. */
function placeIn({ str, transform, width }: TextItem) {
  const unit = width / (helveticaWidth(str) || 1);
  return (index: number) => transform[4] + unit * helveticaWidth(str.slice(0, index));
}

/** After the last place of a line, or what has already named that one: "Date ____ / ____". */
const nameBefore = (text: string) => text.split(PLACE).map(labelBefore).filter(Boolean).at(-1) ?? '';

const nameAfter = (text: string) =>
  labelAfter(
    text
      .trim()
      .split(/\s{2,}/)[0]
      ?.split(BOX)[0] ?? '',
  );

/** Two spaces stand for a gap: what follows it belongs to something else. */
const textOf = (line: readonly TextItem[]) =>
  line
    .map(({ str, transform, width }, index) => {
      const next = line[index + 1];
      const gap = next ? next.transform[4] - transform[4] - width : 0;
      return str.trim() + (gap > sizeOf({ str, transform, width, height: 0 }) ? '  ' : ' ');
    })
    .join('');

function placesIn(line: readonly TextItem[]): TextPlace[] {
  return line.flatMap((item, rank) => {
    const { str, transform } = item;
    const [size, at, y] = [sizeOf(item), placeIn(item), transform[5]];
    const before = (index: number) => textOf(line.slice(0, rank)) + str.slice(0, index);
    const after = (index: number) => `${str.slice(index)} ${textOf(line.slice(rank + 1))}`;
    const over = (from: number, to: number): Rect => [at(from), y - 0.25 * size, at(to), y + 0.95 * size];
    const runs = Array.from(str.matchAll(PLACES)).flatMap(({ 0: run, index }): TextPlace[] => {
      const end = index + run.length;
      const label = nameBefore(before(index));
      if (DATE.test(run))
        return Array.from(run.matchAll(/[^\s/]+/g), part => {
          const start = index + part.index;
          return { isBox: false, rect: over(start, start + part[0].length), label, isOfDate: true };
        });
      const rect = over(index, end);
      const isLeader = run[0] !== '_' && NUMBER_NEXT.test(after(end));
      return rect[2] - rect[0] < LEAST_WIDTH || isLeader ? [] : [{ isBox: false, rect, label }];
    });
    const boxes = Array.from(str.matchAll(BOX), ({ 0: box, index }): TextPlace => {
      const left = at(index);
      const label = nameAfter(after(index + box.length)) || nameBefore(before(index));
      return { isBox: true, rect: [left, y - 0.1 * size, left + 0.9 * size, y + 0.8 * size], label };
    });
    return [...runs, ...boxes];
  });
}

export function textPlaces(items: readonly TextItem[]): TextPlace[] {
  const lines = groupBy(items.filter(isLevel), ({ transform }) => Math.round(transform[5] / 3));
  return [...lines.values()].flatMap(line =>
    joined(placesIn(line.toSorted((a, b) => a.transform[4] - b.transform[4]))),
  );
}

/** A long dotted line may consist of several texts. */
function joined(places: readonly TextPlace[]): TextPlace[] {
  const whole: TextPlace[] = [];
  for (const place of places) {
    const last = whole.at(-1);
    const goesOn =
      last && !last.isBox && !place.isBox && !place.isOfDate && Math.abs(place.rect[0] - last.rect[2]) <= TOUCHING;
    if (goesOn) last.rect = unionOf(last.rect, place.rect);
    else whole.push({ ...place });
  }
  return whole;
}

/** The words of a page, each with its place, the colons after them, and the signs of amounts. */
export const printedWords = (items: readonly TextItem[]): LabelWord[] =>
  items.filter(isLevel).flatMap(item => {
    const [size, at, y] = [sizeOf(item), placeIn(item), item.transform[5]];
    const words = item.str.matchAll(/(?:(?!_{2}|\.{4}|…{2})[^\s☐□❑❒◻⬜▢])+/gu);
    return Array.from(words, ({ 0: text, index }): LabelWord => {
      return { text, rect: [at(index), y - 0.2 * size, at(index + text.length), y + 0.8 * size] };
    }).filter(({ text }) => text === ':' || /[\p{L}\p{N}\p{Sc}%]/u.test(text));
  });

/** Those of which names can be made. */
export const labelWords = (items: readonly TextItem[]): LabelWord[] =>
  printedWords(items).filter(({ text }) => text === ':' || /[\p{L}\p{N}]/u.test(text));

/** What the text draws as dotted lines: which of them are to be filled in, the text tells better than the picture. */
export const dotsInText = (items: readonly TextItem[]): Rect[] =>
  items.filter(isLevel).flatMap(item => {
    const [size, at, y] = [sizeOf(item), placeIn(item), item.transform[5]];
    return Array.from(item.str.matchAll(DOTS), ({ 0: dots, index }): Rect => {
      return [at(index), y - 0.2 * size, at(index + dots.length), y + 0.5 * size];
    });
  });
