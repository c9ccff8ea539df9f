import { heaviest } from '../../../shared/heaviest';

export const PARAGRAPH_STYLES = ['normal', 'title', 'subtitle', 'quote'] as const;
export type ParagraphStyle = (typeof PARAGRAPH_STYLES)[number];

/** Sizes of letters are whole or half points. */
export const toHalf = (size: number) => Math.round(size * 2) / 2;

/** The size in which most of a document's text is set. */
export const bodySize = (paragraphs: readonly { size: number; length: number }[]) =>
  heaviest(paragraphs.map(({ size, length }) => [toHalf(size), Math.max(1, length)] as const)) ?? 12;

/** What a paragraph is most likely to be, by its look. */
export function classifyStyle(
  { size, bold, italic }: { size: number; bold: boolean; italic: boolean },
  body: number,
): ParagraphStyle {
  if (size >= 1.45 * body) return 'title';
  if (size >= 1.15 * body || (bold && size >= 1.05 * body)) return 'subtitle';
  return italic ? 'quote' : 'normal';
}

const FONT_STEPS = [6, 7, 8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72];

/** What is nearly a step counts as one. */
export function nextFontSize(size: number, direction: number): number {
  if (direction > 0) return FONT_STEPS.find(step => step > size + 0.1) ?? Math.round(size * 1.1);
  return FONT_STEPS.findLast(step => step < size - 0.1) ?? Math.max(1, toHalf(size / 1.1));
}
