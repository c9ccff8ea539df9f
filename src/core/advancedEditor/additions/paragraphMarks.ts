import { type AdvancedExtras, emptyExtras, type ParagraphMark } from './advancedExtras';

/** By its key in `AdvancedExtras`. The record stays the same where nothing is new. */
export function withMark(extras: AdvancedExtras | undefined, key: string, { style, level }: ParagraphMark) {
  const { style: oldStyle, level: oldLevel } = extras?.paragraphs[key] ?? {};
  if (style === oldStyle && (level ?? 1) === (oldLevel ?? 1)) return extras;
  const { [key]: _, ...others } = extras?.paragraphs ?? {};
  const mark: ParagraphMark = { ...(style && { style }), ...(level && level > 1 && { level }) };
  const paragraphs = Object.keys(mark).length ? { ...others, [key]: mark } : others;
  return { ...(extras ?? emptyExtras()), paragraphs };
}
