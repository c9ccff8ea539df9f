// Which styles the paragraphs have. Only pages that were read anyway are looked at: a document may have thousands.
import { useMemo } from 'react';
import { frameKey, type ParagraphMark } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { CustomStyle } from '../../../../core/advancedEditor/textRules/customStyles';
import {
  bodySize,
  classifyStyle,
  PARAGRAPH_STYLES,
  type ParagraphStyle,
  toHalf,
} from '../../../../core/advancedEditor/textRules/paragraphStyles';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { additions } from '../../../state/advancedEditor/editorUi';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState } from '../../../state/document/document';
import { useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { markOf } from './applyStyle';
import { presentParagraph } from './presentParagraph';

const pageSizes = new WeakMap<readonly TextBlock[], { size: number; length: number }[]>();

/** How much text a page has in each size: quicker to add up than its paragraphs. */
function sizesOfPage(blocks: readonly TextBlock[]) {
  const known = pageSizes.get(blocks);
  if (known) return known;
  const lengths = new Map<number, number>();
  for (const { fontSize, flowText } of blocks) {
    const size = toHalf(fontSize);
    lengths.set(size, (lengths.get(size) ?? 0) + Math.max(1, flowText.length));
  }
  const sizes = Array.from(lengths, ([size, length]) => ({ size, length }));
  pageSizes.set(blocks, sizes);
  return sizes;
}

/** One of `PARAGRAPH_STYLES`, or the mark of one of the user's own that there still is. */
export function styleOf(
  { fontSize: size, bold, italic }: TextBlock,
  mark: ParagraphMark | undefined,
  body: number,
  styles: readonly CustomStyle[],
): string {
  const { style } = mark ?? {};
  const isThere = PARAGRAPH_STYLES.includes(style as ParagraphStyle) || styles.some(own => markOf(own) === style);
  return style && isThere ? style : classifyStyle({ size, bold, italic }, body);
}

const readPages = derive(
  ({ get }) => [get(documentState).pages, get(readParagraphs)],
  (pages, known) => {
    const read = pages.flatMap(page => {
      const blocks = paragraphsOf(known, page);
      return blocks ? [{ pageId: page.id, blocks }] : [];
    });
    return { read, body: bodySize(read.flatMap(({ blocks }) => sizesOfPage(blocks))) };
  },
);

const presentStyle = derive(
  ({ get }) => [get(presentParagraph), get(readPages).body, get(advancedPrefs).styles],
  (present, body, styles) => present && styleOf(present.block, present.mark, body, styles),
);

/** Tells the style of any paragraph that was read. */
export const styleLookup = derive(
  ({ get }) => [get(additions).paragraphs, get(readPages).body, get(advancedPrefs).styles],
  (marks, body, styles) => (pageId: string, block: TextBlock) =>
    styleOf(block, marks[frameKey(pageId, block)], body, styles),
);

/** Of the paragraph that commands act on. */
export const usePresentStyle = () => useSlice(presentStyle);

export function useStyleCounts(): ReadonlyMap<string, number> {
  const { read, body } = useSlice(readPages);
  const styles = useSlice(advancedPrefs, prefs => prefs.styles);
  const marks = useSlice(additions, extras => extras.paragraphs);
  const typed = useSlice(presentParagraph, present => present && frameKey(present.pageId, present.block));
  const typedMark = useSlice(presentParagraph, present => present?.mark);
  return useMemo(() => {
    const counts = new Map<string, number>();
    for (const { pageId, blocks } of read)
      for (const block of blocks) {
        if (!block.flowText.trim()) continue;
        const key = frameKey(pageId, block);
        const style = styleOf(block, key === typed ? typedMark : marks[key], body, styles);
        counts.set(style, (counts.get(style) ?? 0) + 1);
      }
    return counts;
  }, [read, body, styles, marks, typed, typedMark]);
}
