import type { Desktop } from '../../bridge/contract';
import type { ReportOrigin } from '../../bridge/journal';
import type { TabsState } from '../../bridge/tabs';
import { SUPPORT_EMAIL as address } from '../../shared/support';
import { t } from '../i18n';
import { resetDisplaySettings } from '../state/viewer/displaySettings';
import { buttonRow, element, failurePage, supportButtons } from './pieces';

interface TabFailure {
  heading: string;
  explanation: string;
  reason: string;
  /** What is left to try. */
  advice: string;
  origin: ReportOrigin;
  /** For the journal, when the display is reset. */
  resetMessage: string;
}

/** In the place of a tab's interface. */
export function showTabFailure(host: HTMLElement, desktop: Desktop, failure: TabFailure) {
  const { note, button, row } = supportButtons(desktop, failure.origin);
  const reload = button(t('Recharger'), desktop.retryInterface);
  reload.className = 'primary';
  const reset = button(t('Démarrer avec l’affichage par défaut'), () => {
    try {
      const detail = `Réglages retirés : ${JSON.stringify(resetDisplaySettings(localStorage))}`;
      desktop.logError({ source: t('affichage'), message: failure.resetMessage, detail });
    } finally {
      desktop.retryInterface();
    }
  });
  const whatIsReset = t(
    '« Démarrer avec l’affichage par défaut » remet le thème, le ruban, les volets et la barre d’accès rapide comme à l’installation ; les documents, les signatures et les autres réglages ne changent pas.',
  );
  const help = t('Pour nous aider : enregistrez le rapport, puis envoyez ce fichier à {address}.', { address });

  host.replaceChildren(
    failurePage(
      element('h1', {}, failure.heading),
      element('p', {}, failure.explanation),
      element('pre', {}, failure.reason),
      buttonRow(reset, reload),
      element('section', {}, element('p', {}, help), row, note),
      element('p', { className: 'hint' }, `${whatIsReset} ${failure.advice}`),
      otherTabs(desktop),
    ),
  );
  reload.focus();
}

/** The tab strip has gone with the interface, and the other documents of the window may have changes to save. */
function otherTabs(desktop: Desktop) {
  const nav = element('nav', { className: 'failure-buttons' });
  function show({ tabs }: TabsState) {
    const buttons = tabs
      .filter(tab => !tab.active)
      .map(({ id, title }) => element('button', { type: 'button', onclick: () => desktop.activateTab(id) }, title));
    nav.replaceChildren(...(buttons.length ? [t('Autres onglets :'), ...buttons] : []));
  }
  desktop.tabsList().then(show, () => undefined);
  desktop.onTabsChanged(show);
  return nav;
}
