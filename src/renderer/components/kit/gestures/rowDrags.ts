import { type DragEvent, useState } from 'react';

/** The rows of a list that the user puts elsewhere by dragging, by their keys. */
export const startRowDrag = ({ dataTransfer }: DragEvent, dragType: string, key: string) => {
  dataTransfer.setData(dragType, key);
  dataTransfer.effectAllowed = 'move';
};

/** Lets a dragged row fall on an element, but not on one within that takes it itself. */
export function useRowDrop(dragType: string, onDrop: (key: string) => void) {
  const [isTarget, setTarget] = useState(false);
  const accepts = (drag: DragEvent) => !drag.defaultPrevented && drag.dataTransfer.types.includes(dragType);
  const handlers = {
    onDragOver(drag: DragEvent) {
      setTarget(accepts(drag));
      if (accepts(drag)) drag.preventDefault();
    },
    onDragLeave: () => setTarget(false),
    onDrop(drop: DragEvent) {
      setTarget(false);
      if (!accepts(drop)) return;
      drop.preventDefault();
      onDrop(drop.dataTransfer.getData(dragType));
    },
  };
  return { isTarget, handlers };
}
