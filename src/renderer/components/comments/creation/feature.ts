import { visibleStandardStamps } from '../../../state/stamps/stampOrganization';
import { COMMENT_TOOLS } from '../../../state/tools';
import type { Feature } from '../../../window/feature';
import { defineSlice } from '../../../window/slices';
import { followTraces } from './traceShape';

/** The tools that make and change comments on the pages. */
export const commentToolsFeature: Feature = {
  tools: COMMENT_TOOLS,
  ribbon: defineSlice({ standardStamps: () => visibleStandardStamps() }),
  start: followTraces,
};
