import type { KeyboardEvent } from 'react';
import { applyLinear, type Point } from '../../../core/document/geometry';
import type { AppWindow } from '../../window/appWindow';
import type { PageFrame } from '../kit/pageFrame';
import { moveSelected } from './editObjects';

/** As seen on the screen. */
const ARROWS: Readonly<Record<string, Point>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Moves what is selected by a point, with Shift by ten. All other keys are the window's. */
export function takeObjectKey(app: AppWindow, { scale, toPage }: PageFrame, press: KeyboardEvent): boolean {
  const arrow = ARROWS[press.key];
  if (!arrow || press.ctrlKey || press.altKey) return false;
  const pixels = scale * (press.shiftKey ? 10 : 1);
  moveSelected(app, applyLinear(toPage, [arrow[0] * pixels, arrow[1] * pixels]));
  return true;
}
