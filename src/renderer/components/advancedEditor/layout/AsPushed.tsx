import './layout.css';
import type { ReactNode } from 'react';
import { applyLinear } from '../../../../core/document/geometry';
import { editOf } from '../../../../core/text/edits/makeEdit';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/textBlocks';
import type { PageFrame } from '../../kit/pageFrame';
import { directionsOf } from '../../textEditing/textPlace';

interface AsPushedProps {
  frame: PageFrame;
  block: TextBlock;
  edit: TextEdit;
  children: ReactNode;
}

/** Shows a paragraph where those above push it. The paragraph itself knows nothing of that. */
export function AsPushed({ frame: { page, toLayer }, block, edit, children }: AsPushedProps) {
  const down = (editOf(page, block)?.style?.pushed ?? 0) + Math.max(0, edit.style?.spaceBefore ?? 0);
  const [x, y] = directionsOf(block).down;
  const [dx, dy] = applyLinear(toLayer, [x * down, y * down]);
  return (
    <div className="as-pushed" style={{ transform: `translate(${dx}px, ${dy}px)` }}>
      {children}
    </div>
  );
}
