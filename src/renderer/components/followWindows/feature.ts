import type { Off } from '../../../shared/signal';
import { loadOnce } from '../../pdf/workers/loadOnce';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';

/** Few documents have a second window: what that needs is loaded with the first one. */
function leadLater(app: AppWindow): Off {
  const leading = loadOnce(async () => (await import('./lead')).lead(app));
  let started: ReturnType<typeof leading> | undefined;
  const stopListening = app.platform.follow.onRequest(async tab => {
    started = leading();
    (await started).answer(tab);
  });
  return () => {
    stopListening();
    void started?.then(({ stop }) => stop());
  };
}

function followLater(app: AppWindow): Off {
  app.set(documentState, { following: true });
  const following = import('./followOrigin').then(({ followOrigin }) => followOrigin(app));
  return () => void following.then(stop => stop());
}

export const followWindowsFeature: Feature = {
  commands: { newWindow: ({ platform }) => platform.follow.open() },
  start: app => (app.platform.follow.isFollower ? followLater(app) : leadLater(app)),
};
