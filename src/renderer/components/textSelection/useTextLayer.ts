import { type RefObject, useEffect, useEffectEvent } from 'react';
import { totalRotation } from '../../../core/geometry/pageSize';
import { wordsLeft } from '../../../core/text/scans/wordsLeft';
import type { LayerProps } from '../../layers';
import { distanceFromView, inTurn } from '../../pdf/drawing/inTurn';
import { numberOf } from '../../pdf/drawing/numberOf';
import { usePageView } from '../../pdf/editing/pageView';
import { sizeIn } from '../../pdf/opening/source';
import { viewOfText } from '../../pdf/reading/uncropped';
import { useAccessibility } from '../../state/accessibility';
import { useLayersVersion } from '../../state/viewer/layerVersion';
import { cleanTextBy } from '../kit/pageText/selectedText';

/** After the pictures in view. */
const RANK = 100;

/** Keeps the text of a page in a layer. A zoom does not build it again, so a selection outlasts it. */
export function useTextLayer(layer: RefObject<HTMLElement | null>, { page, source, scale }: LayerProps) {
  const view = usePageView(page, source);
  const size = sizeIn(source, page);
  const rotation = size ? totalRotation(size, page.rotation) : 0;
  const leftRight = useAccessibility().readingOrder === 'leftRight';
  const layers = useLayersVersion();
  const ocrWords = wordsLeft(page);
  const { objects, takenLayer } = page;
  const texts = objects.map(object => (object.kind === 'text' ? numberOf(object) : '')).join(' ');
  const present = useEffectEvent(() => ({ scale, added: { objects, takenLayer } }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts are among what is present, the layers in the view
  useEffect(() => {
    const holder = layer.current;
    if (!holder) return;
    const container = Object.assign(document.createElement('div'), { className: 'textLayer' });
    const leaving = new AbortController();
    const { signal } = leaving;

    async function lay() {
      const engine = await import('../../pdf/reading/layText');
      cleanTextBy(engine.cleanText);
      const text = await viewOfText(view, source);
      await engine.layText(container, { view: text, rotation, ocrWords, leftRight, ...present() }, signal);
      // As a whole, so that the browser lays it out once.
      if (!signal.aborted) holder?.prepend(container);
    }
    inTurn(() => RANK + distanceFromView(holder), signal, lay).catch(error => signal.aborted || console.error(error));
    return () => {
      leaving.abort();
      container.remove();
    };
  }, [layer, view, source, rotation, ocrWords, texts, leftRight, layers]);
}
