import type { RenderTask } from 'pdfjs-dist';
import { nextTask } from '../workers/nextTask';

/**
 * The engine would begin each of its steps with a frame of the window, though it draws on a canvas that is not there yet.
 * Other work still comes between them.
 */
export function passOverFrames(task: RenderTask) {
  Object.assign(task._internalRenderTask ?? {}, { _useRequestAnimationFrame: false });
  task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
}
