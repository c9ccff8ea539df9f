import { allOff } from '../../../../shared/signal';
import { commentsUi } from '../../../state/comments/comments';
import { toolSettings } from '../../../state/tools';
import { commentTyping, typing } from '../../../state/typing/commentTyping';
import type { Feature } from '../../../window/feature';
import { derive, watch } from '../../../window/slices';
import { endElsewhere } from '../../kit/typedBox/endElsewhere';

const files = () => import('./noteFile');

export const typingFeature: Feature = {
  commands: {
    attachComment: async app => (await files()).attachComment(app),
    textFileNote: async app => (await files()).textFileNote(app),
  },
  typing: commentTyping,
  // After that of the comments, which it replaces meanwhile.
  ribbon: derive(
    app => [app, app.get(typing)],
    (app, { typed, ribbon }) => (typed && ribbon?.(app, typed)) ?? {},
  ),
  start: app =>
    allOff(
      endElsewhere(app, typing, ({ typed }) => typed?.editor, '.typing-frame, .note-field, .proposal'),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        tool => tool !== 'note' && app.set(commentsUi, { pendingFile: null }),
      ),
    ),
};
