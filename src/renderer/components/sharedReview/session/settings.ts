import { parseSession, type ReviewSettings, reviewDir } from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import { setNotice } from '../../../state/frame/status';
import { keepSettings } from '../../../state/sharedReview/keptSettings';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import type { ActiveReview } from './activeReview';

const fileOf = (id: string) => `${reviewDir(id)}/session/session.json`;

/** Answers whether the user may take part. Settings that can't be read are those read last. */
export async function readSettings(app: AppWindow, { folder, id, author }: ActiveReview) {
  const read = parseSession(await app.platform.reviewFiles.read(folder, fileOf(id)).catch(() => null));
  if (app.get(reviewSession).absence) return false;
  const { settings: before, unlocked } = app.get(reviewSession);
  // Whoever began the review stays its initiator: nobody takes it over by a file of his own.
  const isHis = !before || read?.initiator === before.initiator;
  if (read && isHis && JSON.stringify(read) !== JSON.stringify(before)) {
    app.set(reviewSession, { settings: read });
    keepSettings(id, read);
  }
  const { settings } = app.get(reviewSession);
  if (settings && settings.initiator !== author && settings.removed.includes(author)) {
    app.set(reviewSession, { absence: 'removed', joined: false, participants: [], needsCode: false });
    setNotice(app, t('Relecture partagée : l’initiateur vous a retiré de la session ; plus rien n’est échangé.'));
    return false;
  }
  const needsCode = !!settings?.code && !unlocked;
  app.set(reviewSession, needsCode ? { needsCode, joined: false, participants: [] } : { needsCode });
  return !needsCode;
}

/** For its initiator. They count here at once. */
export async function writeSettings(
  app: AppWindow,
  { folder, id }: { folder: string; id: string },
  next: ReviewSettings,
) {
  const settings = { ...next, updated: new Date().toISOString() };
  await app.platform.reviewFiles.write(folder, fileOf(id), JSON.stringify(settings));
  keepSettings(id, settings);
  return settings;
}
