import { lazy } from 'react';
import { clearRedactions } from '../../../core/redaction/zones';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { applying, forgetRemovals, unmarkZone } from '../../state/redaction/redaction';
import { forgetTraces } from '../../state/redaction/redactionTraces';
import { selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import type { applyRedactions } from './applyRedactions';
import { TracesHost } from './TracesHost';

const apply = async (...asked: Parameters<typeof applyRedactions>) =>
  (await import('./applyRedactions')).applyRedactions(...asked);
const everywhere = () => import('./applyEverywhere');

/** What is marked on the pages, and removed at once. */
export const redactionFeature: Feature = {
  tools: ['redact'],
  commands: {
    clearRedactions: app => app.doc.update(clearRedactions),
    applyRedactions: app => apply(app),
    applyRedactionsAll: async app => (await everywhere()).applyEverywhere(app),
  },
  dialogs: { redactionTraces: TracesHost },
  layers: { content: lazy(() => import('./RedactionLayer')) },
  deletions: {
    content: {
      description: t('Retirer la zone à caviarder sélectionnée : le contenu reste.'),
      run: deleteSelected,
    },
  },
  start(app) {
    app.set(applying, { apply });
    return allOff(
      app.platform.shortcuts.onCommand(async asked => {
        if (asked === 'applyRedactionsQuiet') await (await everywhere()).applyWhenFree(app);
      }),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => {
          forgetRemovals(app);
          forgetTraces(app);
        },
      ),
    );
  },
};

function deleteSelected(app: AppWindow) {
  const { content } = app.get(selection);
  if (content) unmarkZone(app, content.pageId, content.redactionIndex);
}
