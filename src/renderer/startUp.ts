// The first module of a tab's page, loaded before any other: errors of the others must find their listeners.
// The texts come from `core`, because the page's own dictionary may be what fails to load.
import { t } from '../core/i18n';
import { describeError } from '../shared/describeError';
import { enterSafeDisplay, leaveSafeDisplay } from './state/viewer/displaySettings';
import { tellCore } from './tellCore';

/** How long a page may go on without its first screen once an error has happened. */
export const BOOT_FAILURE_MS = 10_000;

const query = new URLSearchParams(location.search);
/** The program runs with its default display and without acceleration. */
export const safeStart = query.has('sans-echec');
/** The core has loaded this tab again because its page had failed. */
export const afterFailure = query.has('reprise');

/** The helper program is there, which asks Windows about updates, its default programs and its search. */
export const hasHelper = query.has('outils');
/** With it, the program also knows whom to ask for updates and whose installers to believe. */
export const hasUpdates = query.has('maj');
/** The printer « Ostrel PDF » is there, or can be installed. */
export const hasPrinter = query.has('imprimante');

/** This window shows the document of another one. */
export const isFollower = query.has('suivi');

// Before any module reads its setting. The print window comes here too, with dialogs of ours, and isn't told of a safe start.
try {
  if (!location.pathname.includes('/printWindow/')) (safeStart ? enterSafeDisplay : leaveSafeDisplay)(localStorage);
} catch {
  // The settings stay as they are.
}

let shown = false;
let bootTimer: ReturnType<typeof setTimeout> | undefined;

/** Enters anything that was thrown in the error log. */
export const reportError = (source: string, error: unknown, extra?: string) =>
  tellCore(desktop => {
    const { message, detail } = describeError(error);
    const details = [detail, extra].filter(Boolean).join('\n');
    desktop.logError({ source, message, ...(details && { detail: details }) });
  });

/** The page has drawn its first screen, be it the one that tells of a failure. */
export function interfaceShown() {
  if (shown) return;
  shown = true;
  clearTimeout(bootTimer);
  tellCore(desktop => desktop.interfaceReady());
}

window.addEventListener('error', ({ message, error, filename, lineno, colno }) => {
  // The browser's note that a layout took two rounds; nothing has failed.
  if (message.includes('ResizeObserver loop')) return;
  reportError(t('interface'), error ?? message, filename && [filename, lineno, colno].join(':'));
  if (!shown) bootTimer ??= setTimeout(() => reportBootFailure(message), BOOT_FAILURE_MS);
});

window.addEventListener('unhandledrejection', ({ reason }) => reportError(t('interface (promesse)'), reason));

const reportBootFailure = (message: string) =>
  tellCore(desktop => desktop.interfaceFailed(t('erreur au démarrage de l’interface : {message}', { message })));
