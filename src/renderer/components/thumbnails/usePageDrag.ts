import { type DragEvent, useRef, useState } from 'react';
import { type DropPlace, dropPlace, dropPosition, type ThumbnailLayout } from '../../../core/viewer/thumbnailLayout';
import { hangOnPointer } from './hangOnPointer';

/** The type under which pages cross from window to window. Its value is the token of the drag. */
export const DRAG_TYPE = 'application/x-quorvin-pdf-pages';
/** What goes with them and is in no file. */
const NOTES_TYPE = `${DRAG_TYPE}-notes`;

/** Names this tab in its tokens. */
export const INSTANCE = Array.from(crypto.getRandomValues(new Uint32Array(2)), part => part.toString(36)).join('');

export interface PageDragListeners {
  /** The selected pages, before the page at this position. */
  onMove(position: number): void;
  onCopy?(position: number): void;
  /** Pages may leave for another window, which will ask for them by the token. It gives the notes for that window. */
  onDragOut?(token: string, pageIds: readonly string[]): string;
  onDropForeign?(token: string, position: number, move: boolean, notes: string): void;
  /** Called for pages that were not dropped here. */
  onDragDone?(token: string, pageIds: readonly string[]): void;
}

/** Drags of pages within a list of thumbnails, out of it and into it. */
export function usePageDrag(layout: ThumbnailLayout, listeners: PageDragListeners) {
  const { onMove, onCopy, onDragOut, onDropForeign, onDragDone } = listeners;
  const [place, setPlace] = useState<DropPlace | null>(null);
  /** The thumbnail of a dragged page must stay in the list, however far that is scrolled: it is told of the end. */
  const [grabbedId, setGrabbedId] = useState<string>();
  const outgoing = useRef<{ token: string; pageIds: readonly string[] }>(null);

  const accepts = ({ dataTransfer }: DragEvent) =>
    dataTransfer.types.includes(DRAG_TYPE) && !!(outgoing.current ?? onDropForeign);
  function placeOf({ currentTarget, clientX, clientY }: DragEvent) {
    const { left, top } = (currentTarget.firstElementChild as Element).getBoundingClientRect();
    return dropPlace(layout, [clientX - left, clientY - top]);
  }

  return {
    place,
    grabbedId,
    grab: setGrabbedId,
    /** The label says which pages are on their way. */
    start({ dataTransfer }: DragEvent, pageId: string, pageIds: readonly string[], label: string) {
      const token = `${INSTANCE}:${Date.now().toString(36)}`;
      dataTransfer.setData(DRAG_TYPE, token);
      dataTransfer.effectAllowed = onCopy || onDragOut ? 'copyMove' : 'move';
      hangOnPointer(dataTransfer, label);
      outgoing.current = { token, pageIds };
      setGrabbedId(pageId);
      const notes = onDragOut?.(token, pageIds);
      if (notes) dataTransfer.setData(NOTES_TYPE, notes);
    },

    /** For the element that scrolls, whose first child holds the thumbnails. */
    handlers: {
      onDragOver(drag: DragEvent) {
        if (!accepts(drag)) return;
        drag.preventDefault();
        const copies = outgoing.current ? drag.ctrlKey && !!onCopy : !drag.shiftKey;
        drag.dataTransfer.dropEffect = copies ? 'copy' : 'move';
        const next = placeOf(drag);
        setPlace(last => (last?.index === next.index && last.isAfter === next.isAfter ? last : next));
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!currentTarget.contains(relatedTarget as Node | null)) setPlace(null);
      },
      onDrop(drop: DragEvent) {
        if (!accepts(drop)) return;
        drop.preventDefault();
        setPlace(null);
        const position = dropPosition(placeOf(drop));
        const token = drop.dataTransfer.getData(DRAG_TYPE);
        if (!token.startsWith(`${INSTANCE}:`)) {
          const notes = drop.dataTransfer.getData(NOTES_TYPE);
          return onDropForeign?.(token, position, drop.shiftKey, notes);
        }
        outgoing.current = null;
        (drop.ctrlKey && onCopy ? onCopy : onMove)(position);
      },
      onDragEnd() {
        const left = outgoing.current;
        outgoing.current = null;
        setPlace(null);
        setGrabbedId(undefined);
        if (left) onDragDone?.(left.token, left.pageIds);
      },
    },
  };
}
