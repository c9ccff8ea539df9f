import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { giveWay } from '../../pdf/drawing/inTurn';
import { MAX_WHOLE_BYTES } from '../../pdf/opening/engine';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { searchFor, searchState } from '../../state/search/search';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { during } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { takeEarlyFind } from './earlyFind';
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

/** More would take time and memory for a search that may never come. */
const MOST_SCANS = 500;

/** The pages of a large file are read on the page's own thread: before anybody waits for what is found there. */
const readScans = (app: AppWindow) =>
  during(
    app,
    documentState,
    ({ commentsRead, sources }) =>
      commentsRead && (sources.find(({ bytes }) => bytes.length > MAX_WHOLE_BYTES) ?? null),
    async (source, signal) => {
      await giveWay();
      const { readTexts } = await import('../../pdf/reading/fileTexts/readTexts');
      if (signal.aborted || source.pdf.numPages > MOST_SCANS) return;
      signal.addEventListener('abort', readTexts(source, [...Array(source.pdf.numPages).keys()]));
    },
  );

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
    addEventListener('keydown', press => void takeEarlyFind(app, press), { capture: true, signal });
    // Ctrl goes down a moment before F.
    addEventListener('keydown', ({ key }) => key === 'Control' && void loadPanel(), { signal });
    return allOff(readScans(app), () => listening.abort());
  },
};
