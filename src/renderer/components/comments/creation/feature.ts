import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { visibleStandardStamps } from '../../../state/stamps/stampOrganization';
import { COMMENT_TOOLS, chooseTool, type Tool, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { defineSlice, during, watch } from '../../../window/slices';
import { withWholeText } from '../../kit/pageText/missingText';
import { clearSelection } from '../../kit/pageText/selectedText';
import { isOnScreen } from '../../kit/placed/inSight';
import { selectedOnPages } from '../../textSelection/selectedPages';

/** Tools whose shapes stay open between two clicks. */
const TRACED: readonly Tool[] = ['polygon', 'cloud', 'polyline'];

const MARKING = ['highlight', 'underline', 'strikeout'] as const;

/** Who has selected text before he takes its tool wants that marked, and has no more use for the tool. */
function markBySelection(app: AppWindow) {
  let last: Tool = 'select';
  return watch(
    app,
    toolSettings,
    ({ tool }) => tool,
    tool => {
      const before = last;
      last = tool;
      const kind = MARKING.find(kind => kind === tool);
      // What was scrolled away has been forgotten: the next text is meant.
      if (!kind || !selectedOnPages().length || !isOnScreen((getSelection() as Selection).getRangeAt(0))) return;
      const format = app.get(toolSettings);
      void withWholeText(app, t('Marquage du texte'), () => {
        const selected = selectedOnPages();
        clearSelection();
        return import('./markSelected').then(({ markSelected }) => markSelected(app, kind, format, selected));
      });
      chooseTool(app, before);
    },
  );
}

/** The tools that make and change comments on the pages. */
export const commentToolsFeature: Feature = {
  tools: COMMENT_TOOLS,
  ribbon: defineSlice({ standardStamps: () => visibleStandardStamps() }),
  start: app =>
    allOff(
      markBySelection(app),
      during(
        app,
        toolSettings,
        ({ tool }) => TRACED.includes(tool) && tool,
        async (_, signal) => {
          const { followTrace } = await import('./traceShape');
          if (!signal.aborted) followTrace(app, signal);
        },
      ),
    ),
};
