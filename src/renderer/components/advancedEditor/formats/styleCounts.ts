// Which styles the paragraphs have. Only pages that were read anyway are looked at: a document may have thousands.
import { useMemo, useSyncExternalStore } from 'react';
import { frameKey, type ParagraphMark } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { CustomStyle } from '../../../../core/advancedEditor/textRules/customStyles';
import {
  bodySize,
  classifyStyle,
  PARAGRAPH_STYLES,
  type ParagraphStyle,
} from '../../../../core/advancedEditor/textRules/paragraphStyles';
import type { Pages } from '../../../../core/document/pageList';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { blocksRead, knownTextBlocks } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { additions } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { useSlice } from '../../../window/hooks';
import { markOf } from './applyStyle';
import { presentParagraph } from './presentParagraph';

interface PageBlocks {
  pageId: string;
  blocks: readonly TextBlock[];
}

const blocksOf = (pages: Pages, source: (id: string) => DocumentSource | undefined): PageBlocks[] =>
  pages.flatMap(({ id, sourceId, pageIndex }) => {
    const file = source(sourceId);
    const blocks = file && knownTextBlocks(file, pageIndex);
    return blocks ? [{ pageId: id, blocks }] : [];
  });

const pageSizes = new WeakMap<readonly TextBlock[], { size: number; length: number }[]>();

/** How much text a page has in each size: quicker to add up than its paragraphs. */
function sizesOfPage(blocks: readonly TextBlock[]) {
  const known = pageSizes.get(blocks);
  if (known) return known;
  const lengths = new Map<number, number>();
  for (const { fontSize, flowText } of blocks) {
    const size = Math.round(fontSize * 2) / 2;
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

let readings = 0;
blocksRead.on(() => {
  readings++;
});

/** The pages that were read so far, again whenever that is one more. */
function useReadPages() {
  const pages = useSlice(documentState, state => state.pages);
  const source = useSlice(sourceLookup);
  const version = useSyncExternalStore(blocksRead.on, () => readings);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it tells when there is more
  return useMemo(() => {
    const read = blocksOf(pages, source);
    return { read, body: bodySize(read.flatMap(({ blocks }) => sizesOfPage(blocks))) };
  }, [pages, source, version]);
}

/** Of the paragraph that commands act on. */
export function usePresentStyle() {
  const { body } = useReadPages();
  const styles = useSlice(advancedPrefs, prefs => prefs.styles);
  return useSlice(presentParagraph, present => present && styleOf(present.block, present.mark, body, styles));
}

export function useStyleCounts(): ReadonlyMap<string, number> {
  const { read, body } = useReadPages();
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
