import { applyLinear, type Point, vectorBetween } from '../../../../core/geometry/geometry';
import type { Tool } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** Where a comment tool draws. */
export interface DrawingTool {
  app: AppWindow;
  frame: PageFrame;
  tool: Tool;
}

/** What follows a press on the page. Points are in page space. */
export interface Gesture {
  move?(to: Point): void;
  /** Called at the release, not when the system takes the pointer away, or the user another tool. */
  end?(to: Point): void;
}

export type StartGesture = (sheet: DrawingTool, start: Point) => Gesture | undefined;

/** To the right and down on the screen, in pixels. */
export const shownOffset = ({ toLayer }: PageFrame, from: Point, to: Point): Point =>
  applyLinear(toLayer, vectorBetween(from, to));

export const shownDistance = (frame: PageFrame, from: Point, to: Point) => Math.hypot(...shownOffset(frame, from, to));
