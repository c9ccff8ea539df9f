import { documentMembers } from '../../bridge/documents';
import { t } from '../i18n';
import { serve } from '../shell/serve';
import type { Shell } from '../shell/shell';
import type { PendingDocuments } from '../windows/records';
import type { Windows } from '../windows/windows';
import { showSplashUntil } from './splash';

export interface FirstWindowNeeds {
  shell: Shell;
  windows: Windows;
  /** What it opens. */
  pending: Partial<PendingDocuments>;
  withSplash: boolean;
  listFonts(): Promise<unknown>;
}

/** A check that is blocked does not keep the window away. */
const LONGEST_CHECK_MS = 15_000;

/** The first window loads unseen, and comes with its document, or with a start page whose files still exist. */
export function startFirstWindow({ shell, windows, pending, withSplash, listFonts }: FirstWindowNeeds) {
  const isEmpty = !pending.paths?.length && !pending.documents?.length;
  const window = windows.createFrame(pending, isEmpty);
  const loaded = new Promise<void>(done => windows.firstContents(window)?.onLoaded(done));
  const checked = new Promise<void>(done => serve(shell, documentMembers, { startupReady: () => done() }));
  if (isEmpty) {
    const release = () => void windows.release(window);
    setTimeout(release, LONGEST_CHECK_MS).unref();
    void checked.then(release);
  }
  const fonts = listFonts();
  if (withSplash) {
    showSplashUntil(shell, windows.whenShown(window), [
      { label: t('Inventaire des polices…'), weight: 15, done: fonts },
      { label: t('Chargement de l’interface…'), weight: 30, done: loaded },
      { label: t('Vérification des fichiers récents…'), weight: 20, done: checked },
    ]);
  }
  return window;
}
