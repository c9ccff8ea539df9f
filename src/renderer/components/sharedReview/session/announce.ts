import { t } from '../../../i18n';
import { setNotice, setStatus } from '../../../state/frame/status';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive } from '../../../window/slices';
import { type ActiveReview, isInitiator } from './activeReview';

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

/** What the others have to know once the initiator has ended their review; nothing before. */
export const endOfReview = derive(
  ({ get }) => [get(reviewSession).settings, get(isInitiator)],
  (settings, isInitiator) =>
    settings?.ended && !isInitiator
      ? t(
          'Relecture partagée : {name} l’a arrêtée et ne reçoit plus vos commentaires. Enregistrez ce document et envoyez-le-lui.',
          { name: settings.initiator || t('anonyme') },
        )
      : '',
);

/** Once in each window. */
export function announceEnd(app: AppWindow, { id }: ActiveReview) {
  const text = app.get(endOfReview);
  const end = `${id} ended`;
  if (!text || app.get(announced).ids.has(end)) return;
  noteAnnounced(app, end);
  setNotice(app, text);
}
