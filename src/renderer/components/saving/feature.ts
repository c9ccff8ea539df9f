import { saveNotice } from '../../state/files/saving';
import type { Feature } from '../../window/feature';
import { SaveErrorHost } from '../files/saving/SaveErrorDialog';
import { save } from '../files/saving/save';
import { keysForNext } from '../kit/keys/keysForNext';
import { revertSaved } from './revertSaved';
import { SaveNoticeHost } from './SaveNotice';

export const savingFeature: Feature = {
  commands: {
    save: app => save(app, 'save'),
    saveAs: app => keysForNext(import('../exports/saveAs').then(({ saveAs }) => saveAs(app))),
    revertSaved,
  },
  dialogs: { saveFailure: SaveErrorHost, saveNotice: SaveNoticeHost },

  /** Every file that this page writes is told of, whichever feature writes it. */
  start(app) {
    const notice = saveNotice(app);
    const underWay: { location: string; end(): void }[] = [];
    return app.platform.onSave(({ phase, location }) => {
      if (phase === 'start') return void underWay.push({ location, end: notice.begin(location) });
      const oldest = underWay.findIndex(save => save.location === location);
      if (oldest >= 0) underWay.splice(oldest, 1)[0]?.end();
      // Who writes it tells of a failure, and lets the user try again.
      if (phase === 'done') notice.saved(location);
    });
  },
};
