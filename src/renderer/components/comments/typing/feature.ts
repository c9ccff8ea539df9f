import { allOff } from '../../../../shared/signal';
import { commentsUi } from '../../../state/comments';
import { documentState } from '../../../state/document';
import { toolSettings } from '../../../state/tools';
import { dropTyping, finishTyping, typing } from '../../../state/typing';
import type { Feature } from '../../../window/feature';
import { derive, during, watch } from '../../../window/slices';
import { endElsewhere } from '../../kit/typedBox/endElsewhere';
import { attachComment, textFileNote } from './noteFile';

const FIELDS = '.typing-frame, .note-field, .proposal';

export const typingFeature: Feature = {
  commands: { attachComment, textFileNote },
  // After that of the comments, which it replaces meanwhile.
  ribbon: derive(
    app => [app, app.get(typing)],
    (app, { typed, ribbon }) => (typed && ribbon?.(app, typed)) ?? {},
  ),
  start: app =>
    allOff(
      during(
        app,
        typing,
        ({ typed }) => typed?.editor ?? null,
        (editor, signal) =>
          endElsewhere(
            {
              fields: FIELDS,
              isOpen: () => app.get(typing).typed?.editor === editor,
              end: () => finishTyping(app),
            },
            signal,
          ),
      ),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        tool => {
          finishTyping(app);
          if (tool !== 'note') app.set(commentsUi, { pendingFile: null });
        },
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => dropTyping(app),
      ),
    ),
};
