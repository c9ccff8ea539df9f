import { SaveFailure } from '../../../core/saving/saveFailure';
import { saveNotice, savingUi } from '../../state/files/saving';
import type { Feature } from '../../window/feature';
import { SaveErrorHost } from '../files/saving/SaveErrorDialog';
import { save } from '../files/saving/save';
import { revertSaved } from './revertSaved';
import { SaveNoticeHost } from './SaveNotice';

export const savingFeature: Feature = {
  commands: { save: app => save(app, 'save'), saveAs: app => save(app, 'saveAs'), revertSaved },
  dialogs: { saveFailure: SaveErrorHost, saveNotice: SaveNoticeHost },

  /** Every file that this page writes is told of, whichever feature writes it. */
  start(app) {
    const notice = saveNotice(app);
    const underWay: { location: string; end(): void }[] = [];
    return app.platform.onSave(event => {
      const { location } = event;
      if (event.phase === 'start') return void underWay.push({ location, end: notice.begin(location) });
      const oldest = underWay.findIndex(save => save.location === location);
      if (oldest >= 0) underWay.splice(oldest, 1)[0]?.end();
      if (event.phase !== 'failed') return notice.saved(location);
      if (!(event.error instanceof SaveFailure) || app.get(savingUi).savingDocument) return;
      const { message, backup } = event.error;
      app.set(savingUi, { error: { message, location: event.error.location, backup } });
    });
  },
};
