import './OcrTextLayer.css';
import { type CSSProperties, useEffect, useMemo, useState } from 'react';
import { boundsUnder, multiplyMatrices } from '../../../../core/geometry/geometry';
import { ocrLines } from '../../../../core/ocr/words/ocrLines';
import { isDoubtful } from '../../../../core/text/ocrWord';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { recognizedWords } from '../../../pdf/ocr/recognizedWords';
import { classes } from '../../kit/classes';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';
import { fittedSize } from './fittedSize';

/** How far words reach above and below their baseline, in shares of their size. */
const [ABOVE, BELOW] = [0.85, -0.22];

/** Words of one line are equally high, and as wide as in the picture. Those that the view shows turned only fit in. */
function lookOf(text: string, box: Box): CSSProperties {
  const fontSize = fittedSize(text, box.width, box.height);
  const usualSize = box.height / (ABOVE - BELOW);
  const stretch = fontSize / usualSize;
  if (stretch < 0.4 || stretch > 1.5) return { ...box, fontSize };
  return { ...box, width: box.width / stretch, fontSize: usualSize, transform: `scaleX(${stretch})` };
}

function useRecognizedWords({ page, source }: LayerProps) {
  const [words, setWords] = useState(page.ocrWords);
  useEffect(() => {
    let isOver = false;
    recognizedWords(page, source).then(
      words => isOver || setWords(words),
      () => {}, // a page that can't be read shows none
    );
    return () => {
      isOver = true;
    };
  }, [page, source]);
  return words;
}

/** The words that were recognised on a page, in their places over its picture. */
export function OcrTextLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const words = useRecognizedWords(layer);
  const lines = useMemo(() => ocrLines(words), [words]);
  if (!frame || lines.length === 0) return null;
  const placed = lines.flatMap(({ size, matrix, words }) => {
    const toLayer = multiplyMatrices(matrix, frame.toLayer);
    return words.map(({ word, text, start, end, rise }) => {
      const box = boxOfRect(boundsUnder(toLayer, [start, rise + BELOW * size, end, rise + ABOVE * size]));
      return { text, box, doubtful: isDoubtful(word) };
    });
  });
  return (
    <div className="ocr-text" aria-hidden="true">
      {placed.map(({ text, box, doubtful }, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: words have no names, and keep nothing
          key={index}
          className={classes(doubtful && 'doubtful')}
          style={lookOf(text, box)}
        >
          {text}
        </span>
      ))}
    </div>
  );
}
