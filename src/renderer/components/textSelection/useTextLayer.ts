import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { totalRotation } from '../../../core/geometry/pageSize';
import { wordsLeft } from '../../../core/text/scans/wordsLeft';
import type { LayerProps } from '../../layers';
import { distanceFromView, inTurn } from '../../pdf/drawing/inTurn';
import { numberOf } from '../../pdf/drawing/numberOf';
import { usePageView } from '../../pdf/editing/pageView';
import { lackedPreview, onPreviews } from '../../pdf/editing/previews';
import { sizeIn } from '../../pdf/opening/source';
import { viewOfText } from '../../pdf/reading/uncropped';
import { useAccessibility } from '../../state/accessibility';
import { useLayersVersion } from '../../state/viewer/layerVersion';
import { missText } from '../kit/pageText/missingText';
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

  // Until then the layer has the text from before the edits.
  const lacked = useSyncExternalStore(onPreviews, () => lackedPreview(page, source));
  useEffect(() => {
    if (!lacked || !layer.current) return;
    const { end, fail } = missText(layer.current);
    if (lacked === 'failed') fail();
    return end;
  }, [layer, lacked]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts are among what is present, the layers in the view
  useEffect(() => {
    const holder = layer.current;
    if (!holder) return;
    let container: HTMLElement | undefined;
    const leaving = new AbortController();
    const { signal } = leaving;
    const text = missText(holder);

    async function lay() {
      const engine = await import('../../pdf/reading/layText');
      cleanTextBy(engine.cleanText);
      const readView = await viewOfText(view, source);
      const layWith = async (bars?: Awaited<ReturnType<typeof engine.barsOn>>) => {
        const laid = Object.assign(document.createElement('div'), { className: 'textLayer' });
        await engine.layText(laid, { view: readView, rotation, ocrWords, leftRight, bars, ...present() }, signal);
        if (signal.aborted) return;
        // As a whole, so that the browser lays it out once.
        container?.remove();
        holder?.prepend(laid);
        container = laid;
      };
      await layWith();
      // The text can be selected before it is known whether something was redacted. Who copies it waits for that.
      const bars = await engine.barsOn(readView);
      if (bars && !signal.aborted) await layWith(bars);
    }
    inTurn(() => RANK + distanceFromView(holder), signal, lay).then(text.end, error => {
      if (signal.aborted) return;
      text.fail();
      console.error(error);
    });
    return () => {
      leaving.abort();
      container?.remove();
      text.end();
    };
  }, [layer, view, source, rotation, ocrWords, texts, leftRight, layers]);
}
