/*
 * Turns the drag events of one element into a highlight flag and a list of dropped files.
 */
import { type DragEvent, useState } from 'react';

/** Files from the desktop: elsewhere in the window they open. */
export function useFileDrop(enabled: boolean, take: (files: File[]) => unknown) {
  const [isOver, setIsOver] = useState(false);
  const hasFiles = (drag: DragEvent) => enabled && drag.dataTransfer.types.includes('Files');
  const listeners = {
    onDragOver(drag: DragEvent) {
      if (!hasFiles(drag)) return;
      drag.preventDefault();
      drag.dataTransfer.dropEffect = 'copy';
      setIsOver(true);
    },
    // Entering a child also fires dragleave on the parent; relatedTarget is then still inside, so
    // the highlight stays on.
    onDragLeave: (drag: DragEvent) =>
      drag.currentTarget.contains(drag.relatedTarget as Node | null) || setIsOver(false),
    onDrop(drag: DragEvent) {
      setIsOver(false);
      if (!hasFiles(drag)) return;
      drag.preventDefault();
      take([...drag.dataTransfer.files]);
    },
  };
  return { isOver, listeners };
}
