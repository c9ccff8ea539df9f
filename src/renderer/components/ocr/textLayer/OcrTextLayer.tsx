import './OcrTextLayer.css';
import { transformRect } from '../../../../core/document/geometry';
import { isDoubtful } from '../../../../core/ocr/ocrWord';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { classes } from '../../kit/classes';
import { usePageFrame } from '../../kit/pageFrame';
import { fittedSize } from './fittedSize';

/** The words that were recognised on a page, in their places over its picture. */
export function OcrTextLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const { ocrWords } = layer.page;
  if (!frame || ocrWords.length === 0) return null;
  return (
    <div className="ocr-text" aria-hidden="true">
      {ocrWords.map((word, index) => {
        const { text, rect } = word;
        const { left, top, width, height } = boxOfRect(transformRect(frame.toLayer, rect));
        return (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: words have no names, and keep nothing
            key={index}
            className={classes(isDoubtful(word) && 'doubtful')}
            style={{ left, top, width, height, fontSize: fittedSize(text, width, height) }}
          >
            {text}
          </span>
        );
      })}
    </div>
  );
}
