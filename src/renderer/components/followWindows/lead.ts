import { allOff } from '../../../shared/signal';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { documentState, documentTitle } from '../../state/document/document';
import type { Mirror } from '../../state/document/documentOpening';
import { currentView } from '../../state/files/openingView';
import { advancedEditor, windowNumber } from '../../state/frame/frame';
import { allRemoved } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { type FollowBase, followBaseOf, followChanged, followMessage } from './followMessages';

/** Changes that come within this time of the first travel together. */
const GATHER_MS = 200;

/** Keeps the windows that follow this one up to date, as long as there are any. */
export function lead(app: AppWindow) {
  const { follow } = app.platform;
  let base: FollowBase | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function present(): Mirror {
    const { snapshot } = app.get(documentState);
    const { draft } = app.get(advancedEditor);
    return {
      ...snapshot,
      // With what the advanced editor has put on them so far.
      pages: draft ? app.get(draft.written)(snapshot.pages) : snapshot.pages,
      sources: app.doc.sources(),
      title: app.get(documentTitle),
    };
  }

  function gather() {
    if (base) timer ??= setTimeout(flush, GATHER_MS);
  }

  function flush() {
    clearTimeout(timer);
    timer = undefined;
    const state = present();
    if (!base || !followChanged(base, state)) return;
    const message = { ...followMessage(base, state), removedTexts: allRemoved(app) };
    follow.send(null, message);
    base = followBaseOf(state, message, base);
  }

  function stop() {
    base = null;
    flush();
    app.set(windowNumber, { number: null });
  }

  /** A window that has just opened gets the whole document. */
  function answer(tab: number) {
    flush();
    const state = present();
    const message = { ...followMessage(null, state, app.get(currentView)), removedTexts: allRemoved(app) };
    follow.send(tab, message);
    base = followBaseOf(state, message);
    app.set(windowNumber, { number: 1 });
  }

  const stopAll = allOff(
    stop,
    follow.onEnd(stop),
    watch(app, documentState, state => state, gather),
    // Where text makes room is known a little later.
    watch(app, textFlow, ({ pages }) => pages, gather),
    watch(
      app,
      documentState,
      state => state.edition,
      () => {
        if (base) follow.release();
        stop();
      },
    ),
  );
  return { answer, stop: stopAll };
}
