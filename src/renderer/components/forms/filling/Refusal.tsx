import { transformRect } from '../../../../core/document/geometry';
import type { RefusedAnswer } from '../../../state/formFilling';
import type { PageFrame } from '../../kit/pageFrame';
import { refusalId } from './Control';

const ROOM_PX = 30;

/** Beside its field: above it, where one has been already. */
export function Refusal({ frame, at, widget, message }: RefusedAnswer & { frame: PageFrame }) {
  const [left, top, , bottom] = transformRect(frame.toLayer, widget.rect);
  const place = top > ROOM_PX ? { bottom: frame.height - top + 2 } : { top: bottom + 2 };
  return (
    <p id={refusalId(frame.page.id, at)} role="alert" className="field-refusal" style={{ left, ...place }}>
      {message}
    </p>
  );
}
