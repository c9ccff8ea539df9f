/*
 * Puts a window together from its store, its document store and the dispatcher, then fills it with
 * what the features bring.
 */
import type { Platform } from '../platform/platform';
import { createDocumentStore } from '../state/document/documentStore';
import type { AppWindow } from './appWindow';
import { dispatch, enabled } from './dispatch';
import { type Feature, gatherFeatures, provided } from './feature';
import { runAction } from './runner';
import { createStore } from './slices';

/** The window works without React, which only draws what it holds. */
export function createAppWindow(platform: Platform, features: readonly Feature[]): AppWindow {
  // `app` can be read only once the next statement is done, so the store gets a function and must
  // not call it at once.
  const store = createStore(() => app);
  const app: AppWindow = {
    platform,
    ...store,
    doc: createDocumentStore({ ...store, platform }),
    enabled: id => enabled(app, id),
    command: id => void dispatch(app, id),
    run: (label, action, manner) => runAction(app, label, action, manner),
  };
  // Throws where two features bring the same id, and then no window is returned.
  app.set(provided, gatherFeatures(features));
  return app;
}
