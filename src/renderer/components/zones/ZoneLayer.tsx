import './zones.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { Off } from '../../../shared/signal';
import type { LayerProps } from '../../layers';
import { type Tool, toolSettings } from '../../state/tools';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { swallowClick } from '../kit/gestures/swallowClick';
import { consume, takesKeys, topOverlay } from '../kit/keys/focus';
import { type PageFrame, usePageFrame } from '../kit/pageLayers/pageFrame';
import { followRect, traceRect } from '../kit/pageLayers/traceRect';
import { clearSelection } from '../kit/pageText/selectedText';
import { selectsText } from '../kit/pageText/textPlace';
import { ZoneBar } from './ZoneBar';

/** With any other tool a drag on a page belongs to that tool. */
const ZONE_TOOLS: readonly Tool[] = ['select', 'selectText', 'editText', 'fieldEdit'];

/** Where nothing of the page is under the pointer but its paper and its text. */
const BACKGROUNDS = '.page-canvas, .page-picture *, .text-select, .text-select *, .text-edit-layer';

/** In pixels. Less is a click. */
const LEAST_ZONE = 6;
/** The least height of a zone where text was selected: lower, it is a line of text. */
const LEAST_OVER_TEXT = 30;

/** A drag over a page proposes its rectangle as a zone, with which something can be done. */
export default function ZoneLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const tool = useSlice(toolSettings, settings => settings.tool);
  return frame && ZONE_TOOLS.includes(tool) && <OwnZones key={tool} frame={frame} tool={tool} />;
}

function OwnZones({ frame, tool }: { frame: PageFrame; tool: Tool }) {
  const app = useAppWindow();
  const layer = useRef<HTMLDivElement>(null);
  const drag = useRef<Off>(undefined);
  const [traced, setTraced] = useState<Rect | null>(null);
  const [zone, setZone] = useState<Rect | null>(null);
  const shown = traced ?? zone;
  const boxOf = (rect: Rect) => boxOfRect(transformRect(frame.toLayer, rect));
  function propose(rect: Rect | null, least: number) {
    const { width, height } = rect ? boxOf(rect) : { width: 0, height: 0 };
    if (Math.min(width, height) >= least) setZone(rect);
    return Math.max(width, height) >= least;
  }

  const press = useEffectEvent((event: PointerEvent) => {
    const { target, button, pointerType } = event;
    // A finger scrolls.
    if (button !== 0 || pointerType === 'touch' || !(target instanceof Element && target.matches(BACKGROUNDS))) return;
    const text = layer.current?.parentElement?.querySelector('.text-select');
    if (text && selectsText(text, event, tool)) {
      // The tool of text selects nothing but text.
      if (tool === 'selectText') return;
      const end = (rect: Rect | null) => void propose(rect, LEAST_OVER_TEXT);
      drag.current = followRect(app, frame, layer.current, event, { draw() {}, end });
      return;
    }
    clearSelection();
    drag.current = traceRect(app, frame, layer.current, event, {
      draw: setTraced,
      // The click that ends a drag would select the page.
      end: rect => propose(rect, LEAST_ZONE) && swallowClick(),
    });
  });
  useEffect(() => {
    const listening = new AbortController();
    layer.current?.parentElement?.addEventListener('pointerdown', event => press(event), { signal: listening.signal });
    return () => {
      listening.abort();
      drag.current?.();
    };
  }, []);

  const isShown = !!shown;
  useEffect(() => {
    if (!isShown) return;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    function leave() {
      drag.current?.();
      setZone(null);
    }
    addEventListener(
      'pointerdown',
      ({ target }) => (target instanceof Element && target.closest('.zone-bar')) || leave(),
      options,
    );
    addEventListener(
      'keydown',
      key => {
        if (key.key !== 'Escape' || topOverlay() || takesKeys(key.target)) return;
        consume(key);
        leave();
      },
      options,
    );
    return () => listening.abort();
  }, [isShown]);

  return (
    <div ref={layer} className={classes('own-zones', !!traced && 'tracing')}>
      {shown && <div className="traced-zone" style={boxOf(shown)} />}
      {zone && <ZoneBar frame={frame} zone={zone} onEnd={() => setZone(null)} />}
    </div>
  );
}
