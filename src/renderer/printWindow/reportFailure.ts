import { t } from '../i18n';
import { tellCore } from '../tellCore';

/** Reports only where the page has failed: in the words of an error there could be a password of a profile. */
export const reportFailure = (error: unknown) =>
  tellCore(desktop => {
    const { name, stack = '' } = error instanceof Error ? error : new Error();
    const calls = stack.split('\n').filter(line => /^\s+at /.test(line));
    desktop.logError({ source: t('fenêtre d’impression'), message: name, detail: calls.join('\n') });
  });

/** What comes with a tab's dialogs listens too, and would tell every word. */
export function watchFailures() {
  const beforeOthers = { capture: true };
  const takeError = (failure: ErrorEvent) => {
    failure.stopImmediatePropagation();
    // The browser's note that a layout took two rounds; nothing has failed.
    if (!failure.message.includes('ResizeObserver loop')) reportFailure(failure.error);
  };
  const takeRejection = (failure: PromiseRejectionEvent) => {
    failure.stopImmediatePropagation();
    reportFailure(failure.reason);
  };
  addEventListener('error', takeError, beforeOthers);
  addEventListener('unhandledrejection', takeRejection, beforeOthers);
}
