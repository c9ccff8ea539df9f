import './OcrTextLayer.css';
import { useMemo } from 'react';
import { boundsUnder, multiplyMatrices } from '../../../../core/document/geometry';
import { ocrLines } from '../../../../core/ocr/ocrLines';
import { isDoubtful } from '../../../../core/ocr/ocrWord';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { classes } from '../../kit/classes';
import { usePageFrame } from '../../kit/pageFrame';
import { fittedSize } from './fittedSize';

/** How far words reach above and below their baseline, in shares of their size. */
const [ABOVE, BELOW] = [0.85, -0.22];

/** The words that were recognised on a page, in their places over its picture. */
export function OcrTextLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const { ocrWords } = layer.page;
  const lines = useMemo(() => ocrLines(ocrWords), [ocrWords]);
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
          style={{ ...box, fontSize: fittedSize(text, box.width, box.height) }}
        >
          {text}
        </span>
      ))}
    </div>
  );
}
