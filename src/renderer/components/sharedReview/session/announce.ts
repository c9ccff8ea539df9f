import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';
import type { ActiveReview } from './activeReview';

/** The reviews of which the user of this window knows. */
const announced = defineSlice({ ids: new Set() as ReadonlySet<string> });

export function noteAnnounced(app: AppWindow, id: string) {
  app.set(announced, { ids: new Set([...app.get(announced).ids, id]) });
}

export function announce(app: AppWindow, { id, folder }: ActiveReview) {
  if (app.get(announced).ids.has(id)) return;
  noteAnnounced(app, id);
  setStatus(
    app,
    t(
      'Ce document est en relecture partagée : vos commentaires et ceux des autres participants sont échangés par « {folder} ».',
      { folder },
    ),
  );
}
