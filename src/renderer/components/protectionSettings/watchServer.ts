import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { serverCheckDue } from '../../state/protection/settingsServer';
import type { AppWindow } from '../../window/appWindow';

const EVERY = 15 * 60_000;

/** Looks for the settings of a server until `signal` ends it. Of all tabs, one does, whichever that is then. */
export function watchServer(app: AppWindow, signal: AbortSignal) {
  async function look() {
    if (!serverCheckDue() || !(await app.platform.tabs.isPrimary())) return;
    const { checkProtectionServer } = await import('./checkServer');
    const status = await checkProtectionServer(app.platform);
    if (status && !status.unchanged)
      setStatus(app, t('Paramètres de protection du serveur : {message}', { message: status.message }));
  }
  // The next look may go better.
  const lookQuietly = () => void look().catch(() => {});

  if (signal.aborted) return;
  lookQuietly();
  const timer = setInterval(lookQuietly, EVERY);
  signal.addEventListener('abort', () => clearInterval(timer));
}
