import type { Feature } from '../../window/feature';
import { followOrigin } from './followOrigin';
import { lead } from './lead';

export const followWindowsFeature: Feature = {
  commands: { newWindow: ({ platform }) => platform.follow.open() },
  start: app => (app.platform.follow.isFollower ? followOrigin(app) : lead(app)),
};
