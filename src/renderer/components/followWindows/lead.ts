import { allOff } from '../../../shared/signal';
import { documentState, documentTitle } from '../../state/document/document';
import type { Mirror } from '../../state/document/documentOpening';
import { currentView } from '../../state/files/openingView';
import { windowNumber } from '../../state/frame/frame';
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

  const present = (): Mirror => ({
    ...app.get(documentState).snapshot,
    sources: app.doc.sources(),
    title: app.get(documentTitle),
  });

  function flush() {
    clearTimeout(timer);
    timer = undefined;
    const state = present();
    if (!base || !followChanged(base, state)) return;
    const message = followMessage(base, state);
    follow.send(null, message);
    base = followBaseOf(state, message, base);
  }

  function stop() {
    base = null;
    flush();
    app.set(windowNumber, { number: null });
  }

  return allOff(
    stop,
    follow.onEnd(stop),
    follow.onRequest(tab => {
      flush();
      const state = present();
      const message = followMessage(null, state, app.get(currentView));
      follow.send(tab, message);
      base = followBaseOf(state, message);
      app.set(windowNumber, { number: 1 });
    }),
    watch(
      app,
      documentState,
      state => state,
      () => {
        if (base) timer ??= setTimeout(flush, GATHER_MS);
      },
    ),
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
}
