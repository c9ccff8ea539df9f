import type { DragEvent } from 'react';
import { ownLook } from '../../../../core/comments/shownComments';
import { applyMatrix, centerOf, transformRect, vectorBetween } from '../../../../core/document/geometry';
import { elementBounds, type PageElement } from '../../../../core/document/pageElement';
import { shapeLabel } from '../../../../core/objects/shapes';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { setStatus } from '../../../state/status';
import { useAppWindow } from '../../../window/hooks';
import { AnnotationPicture } from '../../comments/AnnotationPicture';
import { AnnotationShape } from '../../comments/AnnotationShape';
import { whyFixed } from '../../comments/selecting/pointing';
import { type PageFrame, pixelIn } from '../../kit/pageFrame';
import { uprightBox } from '../../kit/uprightBox';
import { ObjectPicture } from '../../objects/ObjectPicture';
import { letGo } from './dropElement';
import { elementDrag, startDrag } from './elementDrag';

interface ElementZoneProps {
  frame: PageFrame;
  element: PageElement;
  onGrab(): void;
  onEnd(): void;
}

/** What is under the pointer on a thumbnail, and can be dragged from there. */
export function ElementZone({ frame, element, onGrab, onEnd }: ElementZoneProps) {
  const app = useAppWindow();
  const fixed = element.kind === 'annotation' ? whyFixed(app, element.value) : null;
  const box = boxOf(frame, element);

  function start(drag: DragEvent) {
    // Or the page would be dragged.
    drag.stopPropagation();
    const zone = drag.currentTarget;
    const pixel = pixelIn(frame, zone.parentElement, drag);
    if (fixed || !pixel) {
      drag.preventDefault();
      return fixed && setStatus(app, fixed);
    }
    const grab = vectorBetween(centerOf(elementBounds(element)), applyMatrix(frame.toPage, pixel));
    startDrag(app, drag.dataTransfer, frame.page.id, { element, grab, rotation: frame.rotation });
    onGrab();
    // The browser takes the picture that goes with the pointer right after this.
    zone.classList.add('leaving');
    setTimeout(() => zone.classList.remove('leaving'));
  }

  function end() {
    const { outgoing } = app.get(elementDrag);
    app.set(elementDrag, { outgoing: null });
    onEnd();
    if (outgoing) letGo(app, outgoing).catch(() => {}); // it stays
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: with the keyboard one cuts and pastes
    <div
      className="thumb-element"
      style={box}
      title={
        fixed ??
        t('{label} : glisser sur une autre page pour l’y déplacer (Ctrl : copier), ou vers un autre document', {
          label: labelOf(element),
        })
      }
      draggable
      onDragStart={start}
      onDragEnd={end}
    >
      <div style={{ left: -box.left, top: -box.top }}>
        <ElementPicture frame={frame} element={element} />
      </div>
    </div>
  );
}

/** In pixels. */
const LEAST_SIDE = 6;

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

/** Where it lies on its page. */
function ElementPicture({ frame, element: { kind, value } }: Pick<ElementZoneProps, 'frame' | 'element'>) {
  if (kind === 'object')
    return (
      <div className="added-object" style={uprightBox(frame, value)}>
        <ObjectPicture object={value} scale={frame.scale} />
      </div>
    );
  const look = ownLook(value, frame.page);
  return (
    <svg width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer})`}>
        {look ? <AnnotationPicture frame={frame} look={look} /> : <AnnotationShape comment={value} />}
      </g>
    </svg>
  );
}
