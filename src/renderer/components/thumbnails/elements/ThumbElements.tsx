import './elements.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { applyMatrix } from '../../../../core/geometry/geometry';
import type { PageElement } from '../../../../core/opening/pageElement';
import type { LayerProps } from '../../../layers';
import { useAppWindow } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { pixelIn, usePageFrame } from '../../kit/pageLayers/pageFrame';
import { dropForeign, dropOwn } from './dropElement';
import { ElementZone } from './ElementZone';
import { elementDrag, readDrag, takesDrag } from './elementDrag';
import { elementUnder } from './elementUnder';

/** Of a thumbnail, in pixels: on smaller ones nobody could tell one thing from the other. */
const LEAST_WIDTH = 130;

interface ThumbElementsProps extends LayerProps {
  /** The thumbnail must stay in the page until the end of the drag. */
  onGrab(): void;
}

/** Comments and added objects are dragged from a thumbnail to other pages and windows, and come to it from there. */
export default function ThumbElements({ onGrab, ...layer }: ThumbElementsProps) {
  const app = useAppWindow();
  const frame = usePageFrame(layer);
  const sheet = useRef<HTMLDivElement>(null);
  const [under, setUnder] = useState<PageElement>();
  const [isTarget, setIsTarget] = useState(false);

  /** What is being dragged must stay in the page, or nobody is told of the end. */
  const isHeld = (event: PointerEvent) => event.buttons > 0 || !!app.get(elementDrag).outgoing;
  const hover = useEffectEvent((event: PointerEvent) => {
    if (isHeld(event)) return;
    const pixel = frame && Math.round(frame.width) >= LEAST_WIDTH && pixelIn(frame, sheet.current, event);
    const found = pixel && !isOnControl(event) ? elementUnder(app, frame, pixel) : undefined;
    // At once, so that the next press finds it.
    if (found?.value !== under?.value) flushSync(() => setUnder(found));
  });
  const leave = useEffectEvent((event: PointerEvent) => isHeld(event) || setUnder(undefined));

  const dragOver = useEffectEvent((drag: DragEvent) => {
    if (!drag.dataTransfer || !takesDrag(app, drag.dataTransfer)) return;
    drag.preventDefault();
    drag.dataTransfer.dropEffect = drag.ctrlKey ? 'copy' : 'move';
    setIsTarget(true);
  });
  const dragLeave = useEffectEvent(({ currentTarget, relatedTarget }: DragEvent) => {
    if (!(currentTarget as Element).contains(relatedTarget as Node | null)) setIsTarget(false);
  });
  const drop = useEffectEvent((event: DragEvent) => {
    setIsTarget(false);
    const pixel = frame && pixelIn(frame, sheet.current, event);
    if (!pixel || !event.dataTransfer || !takesDrag(app, event.dataTransfer)) return;
    event.preventDefault();
    const place = { pageId: frame.page.id, at: applyMatrix(frame.toPage, pixel), copies: event.ctrlKey };
    if (app.get(elementDrag).outgoing) return dropOwn(app, place);
    const sent = readDrag(event.dataTransfer);
    if (sent) void dropForeign(app, sent, place);
  });

  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    // What lies over the picture has the pointer too.
    const page = sheet.current?.parentElement;
    page?.addEventListener('pointermove', hover, { signal });
    page?.addEventListener('pointerleave', leave, { signal });
    const thumb = page?.parentElement;
    thumb?.addEventListener('dragover', dragOver, { signal });
    thumb?.addEventListener('dragleave', dragLeave, { signal });
    thumb?.addEventListener('drop', drop, { signal });
    return () => listening.abort();
  }, []);

  return (
    <div ref={sheet} className={classes('thumb-elements', isTarget && 'target')}>
      {frame && under && (
        <ElementZone frame={frame} element={under} onGrab={onGrab} onEnd={() => setUnder(undefined)} />
      )}
    </div>
  );
}

const isOnControl = ({ target }: Event) =>
  target instanceof Element && !!target.closest('.thumb-delete, .view-frame > span');
