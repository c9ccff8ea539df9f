import { setTextEdit } from '../../../core/opening/pageEdits';
import { clamp } from '../../../shared/clamp';
import { ADVANCED_TOOLS } from '../../advancedTools';
import { t } from '../../i18n';
import { countingLists } from '../../state/advancedEditor/countingLists';
import { editorUi, laidOutPages } from '../../state/advancedEditor/editorUi';
import { editorView } from '../../state/advancedEditor/editorView';
import { settleCome } from '../../state/advancedEditor/settleCome';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { documentState } from '../../state/document/document';
import { mayCopy, mayModify } from '../../state/document/protection';
import { loadDocOptions } from '../../state/files/docOptions';
import { advancedEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { startEditable } from '../../state/ocr/startEditable';
import { chooseTool } from '../../state/tools';
import { finishTyping } from '../../state/typing/typing';
import { displayPages, viewer, viewPosition, viewScale } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { close, finishForSave } from './closeEditor';
import { canRunHere, runHere } from './editorCommands';
import { takeKeyFirst, takeKeyLast } from './editorKeys';
import { followClause } from './layout/clauseNotes';
import { followFlow } from './layout/followFlow';
import { layOut, written } from './layout/laidOutPages';
import { endBoxTyping } from './objects/typeBox';
import { hasText, partTexts } from './partTexts';
import { runTool } from './tools';

export const askToOpen = (app: AppWindow) =>
  loadDocOptions().askEditable ? app.set(advancedEditor, { intro: true }) : convert(app);

/** Scans have their text corrected on the page. */
export async function convert(app: AppWindow) {
  if (!mayEdit(app)) return app.set(advancedEditor, { intro: false });
  const { edition } = app.get(documentState);
  const isScan = await startEditable(app);
  app.set(advancedEditor, { intro: false });
  if (isScan) return;
  finishTyping(app);
  // The corrected paragraph is known by its edit, which the new file would no longer have.
  if (!app.get(advancedEditor).roomFor && !(await settleCome(app, t('Rendre éditable')))) return;
  // It may have been closed meanwhile.
  if (app.get(documentState).edition === edition) openEditor(app);
}

/** Whoever may read the text in an editor could copy it from there. */
const mayEdit = (app: AppWindow) => mayModify(app, t('Rendre éditable')) && mayCopy(app);

export const [LEAST_SCALE, MOST_SCALE] = [0.5, 4];

function zoomEditor(app: AppWindow, scale: number) {
  const { editor } = app.get(advancedEditor);
  if (editor) app.set(advancedEditor, { editor: { ...editor, scale: clamp(scale, LEAST_SCALE, MOST_SCALE) } });
}

/** For the paragraph that had none where it was corrected: what stands below it gives way. */
function makeRoom(app: AppWindow) {
  const { roomFor } = app.get(advancedEditor);
  app.set(advancedEditor, { roomFor: null });
  const page = app.get(documentState).pages.find(({ id }) => id === roomFor?.pageId);
  const edit = page?.textEdits.find(({ id }) => id === roomFor?.id);
  if (page && edit) app.doc.update(pages => setTextEdit(pages, page.id, { ...edit, pushes: true }));
  // It may have been saved over another one before.
  if (page) void partTexts(app, page.id, edit ? ({ key }) => key === edit.id : hasText(roomFor?.text ?? ''));
}

/** At the page that one is looking at. */
export function openEditor(app: AppWindow) {
  if (app.get(advancedEditor).editor || !mayEdit(app)) return;
  finishTyping(app);
  chooseTool(app, 'select');
  // What the bar has said before, of a scan say, is not about the editor.
  setStatus(app, '');
  app.doc.beginDraft();
  // The document may still be arriving, or another window's.
  if (!app.get(documentState).beforeDraft) return;
  const { current } = app.get(viewPosition);
  app.set(editorUi, { ...editorUi.load(), pageId: app.get(displayPages)[current]?.id ?? '' });
  app.set(advancedEditor, {
    intro: false,
    draft: {
      layOut,
      written,
      endTyping: keeps => endBoxTyping(app, keeps),
      finish: () => finishForSave(app),
      reopen: () => openEditor(app),
      lists: countingLists,
    },
    editor: {
      scale: clamp(Math.max(1, app.get(viewScale)), LEAST_SCALE, MOST_SCALE),
      current,
      startsAt: viewer(app)?.viewSpot() ?? { index: current },
      pageCount: app.get(laidOutPages).length,
      zoomTo: scale => zoomEditor(app, scale),
      goTo: index => app.get(editorView).handle?.scrollToPage(index),
      tools: ADVANCED_TOOLS,
      runTool: id => runTool(app, id),
      can: id => canRunHere(app, id),
      run: id => runHere(app, id),
      takeKeyFirst: press => takeKeyFirst(app, press),
      takeKeyLast: press => takeKeyLast(app, press),
    },
  });
  app.set(textFlow, { ...textFlow.load(), follower: followFlow(app) });
  makeRoom(app);
  const stopClauses = followClause(app);
  // Another document has taken its place.
  const stop = watch(
    app,
    documentState,
    ({ beforeDraft }) => !!beforeDraft,
    isOpen => {
      if (isOpen) return;
      close(app);
      stopClauses();
      queueMicrotask(() => stop());
    },
  );
}
