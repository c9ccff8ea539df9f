import { useEffect, useState } from 'react';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { LayerProps } from '../../layers';
import { pageTextBlocks } from '../../pdf/editing/pageEditing';
import { whenFound } from '../kit/whenFound';

/** The paragraphs of a page's own text. Nothing while they are read. */
export function useBlocks({ page: { pageIndex }, source }: LayerProps) {
  const [read, setRead] = useState<{ of: unknown; pageIndex: number; blocks: readonly TextBlock[] }>();
  useEffect(
    () =>
      whenFound(pageTextBlocks(source, pageIndex), found => {
        // Spaces alone are nothing that one could see or correct.
        const blocks = found.filter(({ flowText }) => flowText.trim());
        setRead({ of: source, pageIndex, blocks });
      }),
    [source, pageIndex],
  );
  return read?.of === source && read.pageIndex === pageIndex ? read.blocks : undefined;
}
