import type { PageSide } from '../../bridge/member';
import type { shellPageMembers } from '../../bridge/shellPage';
import { afterPage } from './afterPage';

declare global {
  interface Window {
    /** While the shell looks up their paths. */
    droppedFiles?: readonly File[];
  }
}

/**
 * Only the shell knows where a dropped file lies on disk. So a drop is held back until the paths are there, and then
 * comes again. Returns the path of a file; empty for one that has none.
 */
export function followDrops(shell: PageSide<typeof shellPageMembers>): (file: unknown) => string {
  const paths = new WeakMap<object, string>();
  let earlier = Promise.resolve();

  const findPaths = async (files: readonly File[]) => {
    window.droppedFiles = files;
    const found = await shell.droppedPaths(files.length).catch(() => []);
    delete window.droppedFiles;
    for (const [index, file] of files.entries()) paths.set(file, found[index] ?? '');
  };

  const holdBack = (drop: DragEvent) => {
    const files = [...(drop.dataTransfer?.files ?? [])];
    if (!drop.isTrusted || !files.length) return;
    drop.preventDefault();
    drop.stopImmediatePropagation();
    const target = drop.composedPath()[0] as Element;
    const again = copyOf(drop, files);
    earlier = earlier
      .then(() => findPaths(files))
      .then(() => {
        const there = target.isConnected ? target : document.elementFromPoint(drop.clientX, drop.clientY);
        there?.dispatchEvent(again);
      });
  };
  addEventListener('drop', holdBack, true);

  // Where the page wants no file, the browser would leave the page to show it.
  afterPage('dragover', drag => {
    if (drag.defaultPrevented || !drag.dataTransfer?.types.includes('Files')) return;
    drag.preventDefault();
    drag.dataTransfer.dropEffect = 'none';
  });

  return file => paths.get(file as object) ?? '';
}

/**
 * Who lets go over an element that no movement has reached yet, or that was just drawn anew, drops nothing unless it
 * takes `dragenter`, which alone it gets before. So it is asked there what it says to a movement.
 */
export function acceptQuickDrops() {
  afterPage('dragenter', enter => {
    if (enter.defaultPrevented || !enter.target) return;
    const isIgnored = enter.target.dispatchEvent(eventLike(enter, 'dragover', enter.dataTransfer));
    if (!isIgnored) enter.preventDefault();
  });
}

/** The browser takes the data away once the drop is over. */
function copyOf(drop: DragEvent, files: readonly File[]) {
  const data = new DataTransfer();
  for (const file of files) data.items.add(file);
  for (const type of drop.dataTransfer?.types ?? []) {
    if (type !== 'Files') data.setData(type, drop.dataTransfer?.getData(type) ?? '');
  }
  data.dropEffect = drop.dataTransfer?.dropEffect ?? 'none';
  return eventLike(drop, 'drop', data);
}

function eventLike(drag: DragEvent, type: 'dragover' | 'drop', dataTransfer: DataTransfer | null) {
  const { view, screenX, screenY, clientX, clientY, buttons, ctrlKey, shiftKey, altKey, metaKey } = drag;
  const place = { screenX, screenY, clientX, clientY, buttons };
  const keys = { ctrlKey, shiftKey, altKey, metaKey };
  const onItsWay = { bubbles: true, cancelable: true, composed: true };
  return new DragEvent(type, { ...onItsWay, view, ...place, ...keys, dataTransfer });
}
