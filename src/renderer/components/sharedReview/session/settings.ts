import {
  parseSession,
  type ReviewRef,
  type ReviewSettings,
  sessionFile,
} from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import { setNotice } from '../../../state/frame/status';
import { keepReview } from '../../../state/sharedReview/keptReviews';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { type ActiveReview, isInitiator } from './activeReview';

/** Answers whether the user may take part. Settings that can't be read are those read last. */
export async function readSettings(app: AppWindow, { folder, id, author }: ActiveReview) {
  const read = parseSession(await app.platform.reviewFiles.read(folder, sessionFile(id)).catch(() => null));
  if (app.get(reviewSession).absence) return false;
  const { settings: before, unlocked, isOwn } = app.get(reviewSession);
  // Whoever began the review stays its initiator: nobody takes it over by a file of his own.
  const isHis = !before || read?.initiator === before.initiator;
  if (read && isHis && JSON.stringify(read) !== JSON.stringify(before)) {
    app.set(reviewSession, { settings: read });
    keepReview(id, { settings: read });
  }
  const { settings } = app.get(reviewSession);
  if (settings?.removed.includes(author) && !app.get(isInitiator)) {
    app.set(reviewSession, { absence: 'removed', joined: false, participants: [], needsCode: false });
    setNotice(app, t('Relecture partagée : l’initiateur vous a retiré de la session ; plus rien n’est échangé.'));
    return false;
  }
  const needsCode = !!settings?.code && !unlocked && !isOwn;
  app.set(reviewSession, needsCode ? { needsCode, joined: false, participants: [] } : { needsCode });
  // Others may have his name for a while, such as that of the accounts of an office.
  if (!needsCode && !isOwn && !settings?.isNoted && app.get(isInitiator)) {
    app.set(reviewSession, { isOwn: true });
    keepReview(id, { isOwn: true });
  }
  return !needsCode;
}

/** For its initiator. They count here at once. */
export async function writeSettings(app: AppWindow, { folder, id }: ReviewRef, next: ReviewSettings) {
  const settings = { ...next, updated: new Date().toISOString() };
  await app.platform.reviewFiles.write(folder, sessionFile(id), JSON.stringify(settings));
  keepReview(id, { settings });
  return settings;
}
