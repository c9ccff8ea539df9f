import { useEffect, useMemo, useState } from 'react';
import type { Rect } from '../../../../core/geometry/geometry';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import { isWrittenHere } from '../../../../core/text/edits/writing/writtenFonts';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editOf } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';
import { needsRecognition, pageIsScan } from '../../../pdf/reading/pageText';
import { readingOf, scannedBlocks, scannedPages } from '../../../state/ocr/scannedPages';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { whenFound } from '../../kit/whenFound';
import { ScanCard } from './ScanCard';
import { ScannedParagraph } from './ScannedParagraph';

interface ScannedProps {
  frame: PageFrame;
  /** The paragraphs that the page has as letters. */
  real: readonly TextBlock[];
  /** Where those with a new text lie, as far as that is known. */
  edited: ReadonlyMap<TextEdit, Rect>;
  typedKey: string | undefined;
}

/** What can be corrected on the picture of a page, once it has been read. */
export function ScannedParagraphs({ frame, real, edited, typedKey }: ScannedProps) {
  const { page, source } = frame;
  const reading = useSlice(scannedPages, all => readingOf(all, page));
  const isScan = useIsScan(source, page.pageIndex, hasFewLetters(real));
  const shown = useMemo(() => scannedBlocks(page, reading, real), [page, reading, real]);
  return (
    <>
      {shown.map(read => {
        const { key, bbox } = read.block;
        const edit = editOf(page, read.block);
        const box = (edit && edited.get(edit)) ?? bbox;
        return key !== typedKey && <ScannedParagraph key={key} {...{ frame, read, edit, box }} />;
      })}
      {isScan && <ScanCard frame={frame} hasText={real.length > 0} hasRead={shown.length > 0} />}
    </>
  );
}

/** A scan often has a stamped number or date. What has been corrected on it before makes it no other page. */
const FEW_LETTERS = 200;
function hasFewLetters(blocks: readonly TextBlock[]) {
  const texts = blocks.flatMap(({ flowText, spans }) =>
    spans.map(({ start, end, fontKey }) => (isWrittenHere(fontKey) ? '' : flowText.slice(start, end))),
  );
  return texts.join('').replace(/\s/g, '').length < FEW_LETTERS;
}

/** True also of a receipt on a large sheet. A page that has a text of its own is not even looked at. */
function useIsScan(source: DocumentSource, pageIndex: number, isLikely: boolean) {
  const [isScan, setScan] = useState(false);
  useEffect(() => {
    if (!isLikely) return;
    const asked = async () => (await pageIsScan(source, pageIndex)) || needsRecognition(source, pageIndex);
    return whenFound(asked(), setScan);
  }, [source, pageIndex, isLikely]);
  return isLikely && isScan;
}
