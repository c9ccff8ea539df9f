import { clamp } from '../../../shared/clamp';
import { parseJson } from '../../../shared/json';
import { pageSetting } from '../storage/pageSetting';

/** Of the cards that show notes on the pages, in pixels of the window at every zoom. */
export interface PostitSize {
  width: number;
  /** 0 for as much as its text takes. */
  height: number;
}

export const POSTIT_DEFAULT: Readonly<PostitSize> = { width: 132, height: 0 };

/** From the least to the most. */
export const POSTIT_LIMITS = { width: [90, 360], height: [34, 260] } as const;

const within = (value: number, limits: readonly [number, number]) => Math.round(clamp(value, ...limits));

export const clampPostit = ({ width, height }: PostitSize): PostitSize => ({
  width: within(width, POSTIT_LIMITS.width),
  height: height > 0 ? within(height, POSTIT_LIMITS.height) : 0,
});

const setting = pageSetting('quorvin-pdf.postit', text => {
  const { width, height } = Object(parseJson(text));
  if (typeof width !== 'number') return POSTIT_DEFAULT;
  return clampPostit({ width, height: typeof height === 'number' ? height : 0 });
});

export const usePostitSize = setting.useValue;

/** One size holds for all cards at once. */
export const setPostitSize = (size: PostitSize, keep = false) => setting.set(clampPostit(size), keep);
