import { documentMembers } from '../../bridge/documents';
import { t } from '../i18n';
import { serve } from '../shell/serve';
import type { Shell } from '../shell/shell';
import type { Windows } from '../windows/windows';
import { runStartup, showSplash } from './splash';

interface FirstWindowNeeds {
  shell: Shell;
  windows: Windows;
  paths: readonly string[];
  withSplash: boolean;
  listFonts(): Promise<unknown>;
}

/** It loads unseen, behind the splash if there is one, and comes when it is ready for work. */
export function startFirstWindow({ shell, windows, paths, withSplash, listFonts }: FirstWindowNeeds) {
  const splash = withSplash ? showSplash(shell) : null;
  const window = windows.createFrame({ paths }, true);
  const loaded = new Promise<void>(done => windows.firstContents(window)?.onLoaded(done));
  const checked = new Promise<void>(done => serve(shell, documentMembers, { startupReady: () => done() }));
  const steps = [
    { label: t('Inventaire des polices…'), weight: 15, done: listFonts() },
    { label: t('Chargement de l’interface…'), weight: 30, done: loaded },
    { label: t('Vérification des fichiers récents…'), weight: 20, done: checked },
  ];
  void runStartup(splash, steps).then(() => windows.release(window));
  // Also when a failure has brought the window earlier.
  void windows.whenShown(window).then(splash?.close);
  return window;
}
