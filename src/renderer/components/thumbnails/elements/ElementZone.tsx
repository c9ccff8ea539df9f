/*
 * Makes one element of a page draggable out of its thumbnail. The start puts the element, and
 * where it was grabbed, into the drag's data and the window's state; the end closes the drag and
 * tells the parent. An invisible rule ties the two: the zone must stay drawn in between.
 */
import { type DragEvent, useEffect } from 'react';
import { shapeLabel } from '../../../../core/addedObjects/shapes';
import { applyMatrix, centerOf, transformRect, vectorBetween } from '../../../../core/geometry/geometry';
import { elementBounds, type PageElement } from '../../../../core/opening/pageElement';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { whyFixed } from '../../../state/comments/comments';
import { setStatus } from '../../../state/frame/status';
import { useAppWindow } from '../../../window/hooks';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { endDrag } from './dropElement';
import { elementDrag, startDrag } from './elementDrag';

interface ElementZoneProps {
  frame: PageFrame;
  element: PageElement;
  onGrab(): void;
  onEnd(): void;
}

/** Lies over what can be dragged from a thumbnail. The browser shows the pointer what it sees there. */
export function ElementZone({ frame, element, onGrab, onEnd }: ElementZoneProps) {
  const app = useAppWindow();
  // The reason why a comment can't be moved, shown as title and status; added objects have none.
  const fixed = element.kind === 'annotation' ? whyFixed(app, element.value) : null;

  // Without its element, nobody would be told of the end of a drag any more.
  useEffect(
    () => () => {
      // Cleared only if the drag is of this element, as another zone may have begun its own.
      if (app.get(elementDrag).outgoing?.element === element) app.set(elementDrag, { outgoing: null });
    },
    [app, element],
  );

  function start(drag: DragEvent) {
    // Or the page would be dragged.
    drag.stopPropagation();
    // Measured from the parent, the layer in which the zone is placed.
    const pixel = pixelIn(frame, drag.currentTarget.parentElement, drag);
    // Without a pixel the drag is refused silently; with a reason the status tells it.
    if (fixed || !pixel) {
      drag.preventDefault();
      return fixed && setStatus(app, fixed);
    }
    // Between the element's centre and the pointer, in the page's coordinates rather than pixels.
    const grab = vectorBetween(centerOf(elementBounds(element)), applyMatrix(frame.toPage, pixel));
    startDrag(app, drag.dataTransfer, frame.page.id, { element, grab, rotation: frame.rotation });
    onGrab();
  }

  function end() {
    endDrag(app).catch(() => {}); // it stays
    onEnd();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: with the keyboard one cuts and pastes
    <div
      className="thumb-element"
      style={boxOf(frame, element)}
      title={
        fixed ??
        t('{label} : glisser sur une autre page pour l’y déplacer (Ctrl : copier), ou vers un autre document', {
          label: labelOf(element),
        })
      }
      draggable
      onDragStart={start}
      onDragEnd={end}
    />
  );
}

/** In pixels. */
const LEAST_SIDE = 6;

/**
 * Widens a thin element evenly on both sides, so that it can be grabbed: at left 10 with width 2,
 * it gets 4 more and lies at 8 with width 6.
 */
function boxOf({ toLayer }: PageFrame, element: PageElement): Box {
  const { left, top, width, height } = boxOfRect(transformRect(toLayer, elementBounds(element)));
  const [across, down] = [width, height].map(side => Math.max(LEAST_SIDE - side, 0)) as [number, number];
  return { left: left - across / 2, top: top - down / 2, width: width + across, height: height + down };
}

function labelOf({ kind, value }: PageElement) {
  if (kind === 'annotation') return t('Commentaire');
  if (value.kind === 'shape') return shapeLabel(value.shape);
  return value.kind === 'text' ? t('Texte ajouté') : t('Image ajoutée');
}
