import { lazy } from 'react';
import { clearRedactions } from '../../../core/redaction/zones';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { documentState } from '../../state/document';
import { applying, forgetRemovals, unmarkZone } from '../../state/redaction';
import { selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { applyEverywhere, followOtherTabs } from './applyEverywhere';
import { applyRedactions } from './applyRedactions';

/** What is marked on the pages, and removed at once. */
export const redactionFeature: Feature = {
  tools: ['redact'],
  commands: {
    clearRedactions: app => app.doc.update(clearRedactions),
    applyRedactions: app => applyRedactions(app),
    applyRedactionsAll: applyEverywhere,
  },
  layers: { content: lazy(() => import('./RedactionLayer')) },
  deletions: {
    content: {
      description: t('Retirer la zone à caviarder sélectionnée : le contenu reste.'),
      run: deleteSelected,
    },
  },
  start(app) {
    app.set(applying, { apply: applyRedactions });
    return allOff(
      followOtherTabs(app),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => forgetRemovals(app),
      ),
    );
  },
};

function deleteSelected(app: AppWindow) {
  const { content } = app.get(selection);
  if (content && 'redactionIndex' in content) unmarkZone(app, content.pageId, content.redactionIndex);
}
