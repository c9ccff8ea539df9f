import { t } from '../../i18n';
import { hasDoc } from '../../state/document/document';
import { setStatus, statusLine } from '../../state/frame/status';
import { sessionChoice, setSessionChoice } from '../../state/storage/sessionChoices';
import { updater } from '../../state/updates';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { freeMoment } from '../files/opening/freeMoment';

const HOUR = 3_600_000;
const EVERY = 4 * HOUR;

/** Looks for new versions until `signal` ends it. Of all tabs, one does, whichever that is then. */
export function watchUpdates(app: AppWindow, signal: AbortSignal) {
  const { tabs, updates } = app.platform;
  let lookedAt = 0;

  async function look() {
    lookedAt = Date.now();
    if (!updates || !(await tabs.isPrimary())) return;
    const check = await updates.check();
    const { latest, upToDate, url } = check;
    const offered = `mise à jour ${latest}`;
    if (upToDate !== false || !latest || !url || sessionChoice(offered)) return;
    void tellReader(app, latest);
    await freeMoment(app);
    // Each version is offered once, in whatever tab.
    if (sessionChoice(offered)) return;
    setSessionChoice(offered);
    updater.offer(check);
  }
  // The next look may go better.
  const lookQuietly = () => void look().catch(() => {});
  const lookAgain = () => {
    if (document.visibilityState === 'visible' && Date.now() - lookedAt > HOUR) lookQuietly();
  };

  if (signal.aborted) return;
  lookQuietly();
  const timer = setInterval(lookQuietly, EVERY);
  addEventListener('focus', lookAgain, { signal });
  document.addEventListener('visibilitychange', lookAgain, { signal });
  signal.addEventListener('abort', () => clearInterval(timer));
}

/** Beside a document, a line has to do. */
async function tellReader(app: AppWindow, latest: string) {
  await until(app, statusLine, line => !line);
  if (app.get(hasDoc)) setStatus(app, t('La version {latest} est disponible : Fichier › À propos.', { latest }));
}
