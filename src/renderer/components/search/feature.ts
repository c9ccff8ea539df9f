import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { searchFor, searchState } from '../../state/search/search';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/lateDialog';
import { SearchHighlightLayer } from './SearchHighlightLayer';

/** What searches is loaded at its first use. */
const loadPanel = async () => ({ default: (await import('./SearchPanel')).SearchPanel });
const SearchPanel = lateDialog(loadPanel);

/** F3 goes on to the next result from anywhere, with Shift to the one before; without results it asks for a text. */
async function takeStepKey(app: AppWindow, press: KeyboardEvent) {
  const { key, shiftKey, ctrlKey, altKey, defaultPrevented } = press;
  if (key !== 'F3' || ctrlKey || altKey || defaultPrevented) return;
  press.preventDefault();
  if (!app.get(searchState).results.length) return app.command('find');
  const { stepResult } = await import('./runSearch');
  stepResult(app, shiftKey ? -1 : 1);
}

export const searchFeature: Feature = {
  commands: {
    find: app => searchFor(app),
    searchRedact(app) {
      searchFor(app, undefined, true);
      setStatus(
        app,
        t(
          'Rechercher et caviarder : tapez le mot à noircir, ou cochez des modèles (téléphones, e-mails, IBAN, n° de sécurité sociale), puis « Caviarder les occurrences ».',
        ),
      );
    },
  },
  layers: { searchHighlight: SearchHighlightLayer },
  panels: { search: SearchPanel },
  start(app) {
    const listening = new AbortController();
    const { signal } = listening;
    addEventListener('keydown', press => takeStepKey(app, press), { signal });
    // Ctrl goes down a moment before F.
    addEventListener('keydown', ({ key }) => key === 'Control' && void loadPanel(), { signal });
    return () => listening.abort();
  },
};
