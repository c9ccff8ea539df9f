import { visibleStandardStamps } from '../../../state/stamps/stampOrganization';
import { COMMENT_TOOLS, type Tool, toolSettings } from '../../../state/tools';
import type { Feature } from '../../../window/feature';
import { defineSlice, during } from '../../../window/slices';

/** Tools whose shapes stay open between two clicks. */
const TRACED: readonly Tool[] = ['polygon', 'cloud', 'polyline'];

/** The tools that make and change comments on the pages. */
export const commentToolsFeature: Feature = {
  tools: COMMENT_TOOLS,
  ribbon: defineSlice({ standardStamps: () => visibleStandardStamps() }),
  start: app =>
    during(
      app,
      toolSettings,
      ({ tool }) => TRACED.includes(tool) && tool,
      async (_, signal) => {
        const { followTrace } = await import('./traceShape');
        if (!signal.aborted) followTrace(app, signal);
      },
    ),
};
