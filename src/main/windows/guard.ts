// No tab stays blank or frozen without a word: one that fails is loaded again, then gets the error page, and at last a box.

import { describeError } from '../../shared/describeError';
import { SUPPORT_EMAIL } from '../../shared/support';
import { t } from '../i18n';
import { activityDetail, activityText, forgetActivity, hungStack, waitingOnSystemDialog } from '../journal/activity';
import { crashCause } from '../journal/crashWindow';
import { type ErrorLogEntry, expectRendererExit, logError } from '../journal/errorLog';
import { note } from '../journal/journal';
import { openJournalFolder } from '../journal/supportReport';
import type { MessageBox } from '../shell/shell';
import { tabReady } from './arrivals';
import { forgetDocument } from './documentState';
import { firedLate, freshFailureState, onFailure, READY_TIMEOUT_MS } from './failureState';
import { type Frame, frameOf, type OpenWindows, type PendingDocuments, type Tab } from './records';
import { activate, loadInterface, removeTab, revealFor, whenOffered, whenVisible } from './showing';
import { titleOf } from './strip';

const MOST_EXTENSIONS = 3;
/** The longest wait for the end of a process that the guard ends: one that came later would be the next page's failure. */
const STOP_FALLBACK_MS = 30_000;
const ASK_AGAIN_MS = 20_000;
/** Between two looks at whether the user has gone back to a tab that hangs. */
const LOOK_MS = 1000;

const sourceOf = ({ id }: Tab) => t('onglet {id}', { id });
const log = (tab: Tab, entry: Omit<ErrorLogEntry, 'source'>) => logError({ source: sourceOf(tab), ...entry });
const warn = (tab: Tab, message: string, detail?: string) =>
  log(tab, { level: 'AVERT', report: true, message, detail });

/** Loads the program's page into a tab, which must then say in time that it is shown. */
export function loadGuarded(windows: OpenWindows, tab: Tab, afterFailure = false) {
  tab.guard.loadedAt = undefined;
  loadInterface(windows, tab, afterFailure);
  armWatchdog(windows, tab);
}

function armWatchdog(windows: OpenWindows, tab: Tab, extensions = 0) {
  const { guard } = tab;
  const armedAt = Date.now();
  clearTimeout(guard.watchdog);
  guard.watchdog = setTimeout(() => {
    const now = Date.now();
    const isLate = firedLate(armedAt, now);
    // On a busy computer: to load it again would only take longer.
    const isSlow = !guard.hang && (!guard.loadedAt || now - guard.loadedAt < READY_TIMEOUT_MS);
    if ((!isLate && !isSlow) || extensions >= MOST_EXTENSIONS) {
      const reason = t('l’interface ne s’est pas affichée en {n} secondes', { n: READY_TIMEOUT_MS / 1000 });
      return stopAndFail(windows, tab, reason);
    }
    const n = Math.round((now - armedAt - READY_TIMEOUT_MS) / 1000);
    const message = isLate
      ? t('Processus principal bloqué {n} s : délai de l’interface prolongé', { n })
      : t('L’interface se charge encore : délai prolongé');
    logError({ level: 'AVERT', source: t('démarrage'), message });
    armWatchdog(windows, tab, extensions + 1);
  }, READY_TIMEOUT_MS).unref();
}

export function interfaceShown(tab: Tab) {
  tab.shown = true;
  clearTimeout(tab.guard.watchdog);
}

/** The user's own new try. */
export function retryInterface(windows: OpenWindows, tab: Tab) {
  tab.guard.failure = freshFailureState();
  forgetDocument(windows, tab);
  loadGuarded(windows, tab, true);
}

export function watchInterface(windows: OpenWindows, tab: Tab) {
  const { view, guard } = tab;
  view.onLoaded(() => {
    guard.loadedAt = Date.now();
  });
  view.onGone((reason, code) => {
    if (guard.afterKill) return guard.afterKill();
    if (reason !== 'clean-exit') {
      const message = t('Processus d’affichage arrêté ({reason}, code {code})', { reason, code });
      void activityDetail(view).then(detail => warn(tab, message, detail));
    }
    // However it has ended, a tab without a process is blank.
    interfaceFailed(windows, tab, t('le processus d’affichage s’est arrêté ({reason}, code {code})', { reason, code }));
  });
  view.onLoadFailed(description =>
    interfaceFailed(windows, tab, t('la page de l’interface n’a pas pu se charger ({description})', { description })),
  );
  view.onUnresponsive(() => void stoppedAnswering(windows, tab));
  view.onResponsive(() => {
    const { hang } = guard;
    guard.hang = undefined;
    hang?.over.abort();
    if (!hang || hang.onDialog) return;
    warn(tab, t('L’interface répond de nouveau après {n} s', { n: Math.round((Date.now() - hang.at) / 1000) }));
  });
  view.onClosed(() => {
    clearTimeout(guard.watchdog);
    guard.hang?.over.abort();
    forgetActivity(view.id);
  });
}

/** For a page that is blocked: nothing can be loaded until its process has ended. */
function stopAndFail(windows: OpenWindows, tab: Tab, reason: string, asked = false) {
  const { view, guard } = tab;
  if (!view.alive || guard.afterKill) return;
  const fallback = setTimeout(() => guard.afterKill?.(), STOP_FALLBACK_MS);
  guard.afterKill = () => {
    clearTimeout(fallback);
    guard.afterKill = undefined;
    interfaceFailed(windows, tab, reason, asked);
  };
  expectRendererExit(view.id);
  view.kill();
}

/** What its page has taken, and not opened yet, comes first. */
export function unopened({ errand, pending }: Tab): PendingDocuments {
  const { taken } = errand ?? {};
  return taken ? { ...taken, paths: [...taken.paths, ...pending.paths] } : pending;
}

/** What the page held is lost, but for its recovery copy; what waited for it is not. The other tabs go on. */
export function interfaceFailed(windows: OpenWindows, tab: Tab, reason: string, asked = false) {
  const frame = frameOf(windows, tab);
  // The spare tab: nobody misses it.
  if (!frame) return tab.view.close();
  const { guard, view, hasDoc, location, dirty } = tab;
  const { crashes, colors } = windows;
  const { action, next } = onFailure(guard.failure, Date.now());
  const detail = guard.hang?.detail;
  clearTimeout(guard.watchdog);
  Object.assign(guard, { failure: next, hang: undefined });
  forgetActivity(view.id);
  if (hasDoc) tab.lost = tab.title;
  forgetDocument(windows, tab);

  // The document comes back, unless the page has failed with it before, or the user has asked to be rid of it.
  tab.interrupted = action === 'reload' && !asked && hasDoc && location ? { location, dirty } : undefined;

  if (action === 'reload') {
    tab.pending = unopened(tab);
    log(tab, { level: asked ? 'AVERT' : 'ERREUR', message: t('Interface rechargée : {reason}', { reason }), detail });
    loadGuarded(windows, tab, true);
    if (asked) return;
    const ready = Promise.all([whenVisible(frame), whenOffered(windows, view)]);
    crashes.notifyWhenReady(crashCause('onglet', reason), frame.win, ready);
    return;
  }
  tab.page = 'failed';
  tab.shown = false;
  tabReady(windows, tab);
  void revealFor(windows, tab);
  if (action === 'error-page') {
    log(tab, { message: t('Écran d’erreur affiché : {reason}', { reason }) });
    crashes.recordCrash(crashCause('ecran-erreur', reason));
    view.load('erreur', { raison: reason, fond: colors.background, texte: colors.text });
  } else {
    log(tab, { message: t('L’écran d’erreur ne s’affiche pas : {reason}', { reason }) });
    crashes.recordCrash(crashCause('affichage', reason));
    void failureDialog(windows, frame, tab, reason);
  }
}

async function stoppedAnswering(windows: OpenWindows, tab: Tab) {
  const { view, guard } = tab;
  const onDialog = waitingOnSystemDialog(view.id);
  if (guard.hang?.onDialog === onDialog) return;
  const hang = { at: Date.now(), onDialog, detail: '', over: new AbortController() };
  guard.hang = hang;
  if (onDialog)
    return note('INFO', `onglet ${tab.id}`, 'Boîte d’impression du système ouverte : l’interface attend sa fermeture');

  // First: with its process the stack is gone.
  hang.detail = (await Promise.all([activityDetail(view), hungStack(view)])).filter(Boolean).join('\n');
  warn(tab, t('L’interface ne répond plus'), hang.detail);
  // A page that has never been shown is the watchdog's.
  if (guard.hang !== hang || !tab.shown) return;
  // A tab that is just opening a large file has no document yet, and would lose that file; or a batch its run.
  if (!tab.hasDoc && !tab.isInBatch && !activityText(view.id))
    return stopAndFail(windows, tab, t('l’interface ne répond plus'));
  // One question for each of many tabs would cover the one that the user looks at.
  if (frameOf(windows, tab)?.active === tab) await offerReload(windows, tab);
  else keepWaiting(windows, tab);
}

async function offerReload(windows: OpenWindows, tab: Tab) {
  const { guard } = tab;
  const { failure, hang } = guard;
  const frame = frameOf(windows, tab);
  if (!frame) return;
  const answer = await ask(windows, frame, tab, {
    kind: 'warning',
    message: t('« {title} » ne répond plus.', { title: titleOf(windows, tab) }),
    detail: t(
      'Ostrel PDF est peut-être occupé par un long traitement : vous pouvez attendre. Recharger l’onglet ferme le document ; si l’enregistrement automatique est actif, ses modifications non enregistrées sont proposées à la récupération.',
    ),
    buttons: [t('Attendre'), t('Recharger l’onglet')],
    cancel: 0,
    ...(hang && { settled: hang.over.signal }),
  });
  // The page may have failed, and been loaded again, while the box was open.
  if (answer === undefined || guard.failure !== failure) return;
  if (answer !== 1) return keepWaiting(windows, tab);
  // The page answers again, and would lose what is not saved.
  if (!guard.hang) return;
  guard.failure = freshFailureState();
  stopAndFail(windows, tab, t('l’interface ne répondait plus (rechargée à la demande)'), true);
}

/**
 * The tab strip is drawn by the page that hangs, so the user could not leave it: another tab takes its place. The
 * question comes again when he goes back, or after a while if there is no other.
 */
function keepWaiting(windows: OpenWindows, tab: Tab) {
  const { hang } = tab.guard;
  const frame = frameOf(windows, tab);
  if (!hang || !frame) return;
  const other = frame.tabs.find(({ guard }) => !guard.hang);
  if (other && frame.active === tab) activate(windows, frame, other);

  function look() {
    const holder = frameOf(windows, tab);
    if (!holder || tab.guard.hang !== hang) return;
    if (holder.active === tab) void offerReload(windows, tab);
    else setTimeout(look, LOOK_MS).unref();
  }
  setTimeout(look, other ? LOOK_MS : ASK_AGAIN_MS).unref();
}

/** One box for each tab: no answer while another is open. */
async function ask({ shell }: OpenWindows, { win }: Frame, { guard }: Tab, box: Omit<MessageBox, 'title'>) {
  if (guard.asking || !win.alive) return undefined;
  guard.asking = true;
  try {
    return await shell.dialogs.message(win, { title: t('Ostrel PDF'), ...box });
  } finally {
    guard.asking = false;
  }
}

async function failureDialog(windows: OpenWindows, frame: Frame, tab: Tab, reason: string): Promise<void> {
  const answer = await ask(windows, frame, tab, {
    kind: 'error',
    message: t('L’affichage d’Ostrel PDF ne peut pas démarrer sur ce poste.'),
    detail: [
      reason,
      t(
        'Redémarrer sans accélération matérielle règle souvent un pilote de carte graphique défaillant (réglage modifiable ensuite dans Fichier › Options › Affichage).',
      ),
      t('Pour nous aider : enregistrez le rapport, puis envoyez ce fichier à {address}.', { address: SUPPORT_EMAIL }),
    ].join('\n\n'),
    buttons: [
      t('Redémarrer sans accélération matérielle'),
      t('Enregistrer le rapport…'),
      t('Ouvrir le dossier du journal'),
      t('Fermer la fenêtre'),
    ],
  });
  if (answer === undefined) return;
  if (answer === 3) return removeTab(windows, frame, tab);
  try {
    if (answer === 0) windows.startupPrefs.update({ acceleration: false });
    else await (answer === 1 ? windows.saveReport(frame.win, 'plantage') : openJournalFolder());
  } catch (error) {
    logError({ source: answer === 0 ? t('carte graphique') : t('rapport'), ...describeError(error) });
  }
  if (answer === 0) await windows.relaunch();
  // Unless its window has gone: another document may have kept the program from ending.
  return failureDialog(windows, frame, tab, reason);
}
