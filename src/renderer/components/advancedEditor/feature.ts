import { createElement, lazy } from 'react';
import { advancedEditor } from '../../state/frame/frame';
import type { Typing } from '../../state/typing/typing';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { keysForNext } from '../kit/keys/keysForNext';

const AdvancedEditIntro = lateDialog(() => import('./AdvancedEditIntro'));

/** What the pages don't hold yet joins every copy of the document, and a save ends the editor's work. */
const additionsTyping: Typing = {
  pages: derive(
    ({ get }) => {
      const { draft } = get(advancedEditor);
      return [draft && get(draft.written)];
    },
    written => pages => written?.(pages) ?? pages,
  ),
  finish: app => app.get(advancedEditor).draft?.endTyping(true),
  drop: app => app.get(advancedEditor).draft?.endTyping(false),
  send: app => app.get(advancedEditor).draft?.finish(),
};

export const advancedEditorFeature: Feature = {
  commands: { advancedEdit: app => keysForNext(import('./openEditor').then(({ askToOpen }) => askToOpen(app))) },
  screens: { advancedEditor: lazy(() => import('./AdvancedEditor')) },
  dialogs: { advancedIntro: () => useSlice(advancedEditor, ({ intro }) => intro) && createElement(AdvancedEditIntro) },
  typing: additionsTyping,
};
