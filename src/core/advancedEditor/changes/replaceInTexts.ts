// Texts that were added to pages. Those of the file itself are paragraphs.

import { unlessEmpty } from '../../../shared/compact';
import { replacePlaces } from '../../../shared/replacePlaces';
import type { AddedObject } from '../../addedObjects/addedObject';
import { fitText } from '../../addedObjects/fitText';
import type { Bookmarks } from '../../document/bookmarks';
import type { DocumentInfo } from '../../document/extras';
import { applyRangeStyle, type StyleRange, styleAt } from '../../textStyle/textSpans';
import type { AdvancedExtras, Cell, ExtraBands, ExtraBox } from '../additions/advancedExtras';
import { partText, type TypedBoxKind, withPart } from '../layout/typedPart';
import type { Span } from './occurrences';

/** Counts what it replaces. */
export interface Replacing {
  find(text: string): readonly Span[];
  by: string;
  count: number;
}

export function replaceInText(text: string, replacing: Replacing): string {
  const places = replacing.find(text);
  replacing.count += places.length;
  return replacePlaces(text, places, replacing.by);
}

/** In the titles of bookmarks, and in what the document says of itself. Its author stays who he was. */
export function replaceInFacts(info: DocumentInfo, bookmarks: Bookmarks, replacing: Replacing) {
  const renamed = (list: Bookmarks): Bookmarks =>
    list.map(bookmark => ({
      ...bookmark,
      title: replaceInText(bookmark.title, replacing),
      children: renamed(bookmark.children),
    }));
  const { title, subject, keywords } = info;
  const before = replacing.count;
  const outline = renamed(bookmarks);
  return {
    ...(replacing.count > before && { outline }),
    info: {
      ...info,
      title: replaceInText(title, replacing),
      subject: replaceInText(subject, replacing),
      keywords: replaceInText(keywords, replacing),
    },
  };
}

export interface Spanned<Style extends object> {
  text: string;
  spans?: readonly StyleRange<Style>[];
}

/** The same object where there is nothing to replace. */
export function replaceSpanned<Style extends object, Text extends Spanned<Style>>(
  object: Text,
  replacing: Replacing,
): Text {
  const places = replacing.find(object.text);
  replacing.count += places.length;
  return places.length ? replaceSpans<Style, Text>(object, places, replacing.by) : object;
}

/** What comes looks like the first letter of what goes. */
export function replaceSpans<Style extends object, Text extends Spanned<Style>>(
  object: Text,
  places: readonly Span[],
  by: string,
): Text {
  const { text, spans = [] } = object;
  const { length } = by;
  const moved = places.reduceRight<readonly StyleRange<Style>[]>((spans, [start, end]) => {
    const shift = length - (end - start);
    const style = styleAt(spans, start);
    const around = spans.flatMap(span => [
      { ...span, end: Math.min(span.end, start) },
      { ...span, start: Math.max(span.start, end) + shift, end: span.end + shift },
    ]);
    return [...around, ...(style ? [{ start, end: start + length, style }] : [])].filter(span => span.start < span.end);
  }, spans);
  const replaced = replacePlaces(text, places, by);
  const { spans: _, ...rest } = object;
  return {
    ...rest,
    text: replaced,
    ...(spans.length && { spans: unlessEmpty(joined(moved, replaced.length)) }),
  } as Text;
}

const joined = <Style extends object>(spans: readonly StyleRange<Style>[], length: number) =>
  applyRangeStyle(spans, 0, length, {});

/** The faces of the text must be loaded: see `loadFaces`. */
export function replaceInObject(object: AddedObject, replacing: Replacing): AddedObject {
  if (object.kind !== 'text') return object;
  const replaced = replaceSpanned(object, replacing);
  return replaced === object ? object : fitText(replaced);
}

/** Puts a box that has grown where its page has room for it. */
type OnPage = (before: TypedBoxKind, box: TypedBoxKind) => TypedBoxKind;

/** As if it were typed there: the box or the row grows with its text. */
function replaceInBox(box: ExtraBox, replacing: Replacing, onPage: OnPage): ExtraBox {
  if (box.kind !== 'text' && box.kind !== 'table') return box;
  const cells = box.kind === 'table' ? box.cells.flatMap((row, r) => row.map((_, c): Cell => [r, c])) : [undefined];
  const changed = cells.reduce<TypedBoxKind>((box, cell) => {
    const part = partText(box, cell);
    const replaced = replaceSpanned(part, replacing);
    return replaced === part ? box : withPart(box, cell, replaced);
  }, box);
  return changed === box ? box : onPage(box, changed);
}

/** The numbers of pages stay what they are. */
const replaceInBand = (template: string, replacing: Replacing) =>
  template
    .split(/(\{pages?\})/)
    .map((part, at) => (at % 2 ? part : replaceInText(part, replacing)))
    .join('');

const replaceInBands = <Bands extends ExtraBands | null>(bands: Bands, replacing: Replacing): Bands =>
  bands && {
    ...bands,
    header: replaceInBand(bands.header, replacing),
    footer: replaceInBand(bands.footer, replacing),
  };

/**
 * In boxes, tables, headers and footers. The same record where there is nothing to replace. The faces of the texts must be
 * loaded.
 */
export function replaceInExtras(extras: AdvancedExtras, replacing: Replacing, onPage: OnPage): AdvancedExtras {
  const before = replacing.count;
  const { sectionBands } = extras;
  const replaced: AdvancedExtras = {
    ...extras,
    boxes: extras.boxes.map(box => replaceInBox(box, replacing, onPage)),
    bands: replaceInBands(extras.bands, replacing),
    ...(sectionBands && {
      sectionBands: Object.fromEntries(
        Object.entries(sectionBands).map(([id, set]) => [id, { ...set, bands: replaceInBands(set.bands, replacing) }]),
      ),
    }),
  };
  return replacing.count === before ? extras : replaced;
}
