import { t } from '../i18n';
import { tellCore } from '../tellCore';

/** Only where it has failed: in its words there could be a password of a profile. */
export const reportFailure = (error: unknown) =>
  tellCore(desktop => {
    const { name, stack = '' } = error instanceof Error ? error : new Error();
    const calls = stack.split('\n').filter(line => /^\s+at /.test(line));
    desktop.logError({ source: t('fenêtre d’impression'), message: name, detail: calls.join('\n') });
  });

export function watchFailures() {
  addEventListener('error', ({ message, error }) => {
    // The browser's note that a layout took two rounds; nothing has failed.
    if (!message.includes('ResizeObserver loop')) reportFailure(error);
  });
  addEventListener('unhandledrejection', ({ reason }) => reportFailure(reason));
}
