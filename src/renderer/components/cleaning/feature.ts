import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { owedAtClosing } from '../../state/cleaning';
import { finishBefore } from '../../state/typing/typing';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { isModal } from '../kit/keys/focus';
import { ChoosingHost, CopyHost, OfferHost, QuestionHost } from './hosts';
import { openCleaning } from './openCleaning';

/** What nobody sees of a document, but its file still tells. */
export const cleaningFeature: Feature = {
  commands: { sanitize: app => openCleaning(app) },
  dialogs: { cleaning: ChoosingHost, cleaningQuestion: QuestionHost, cleaningOffer: OfferHost, cleanedCopy: CopyHost },
  start: app =>
    allOff(
      watch(app, owedAtClosing, uncleaned => uncleaned, app.platform.tabs.setUncleaned),
      // The answer to the question before the tab closes; a dialog may have been open here all the while. The copy is to
      // have what was done in the advanced editor.
      app.platform.shortcuts.onCommand(async asked => {
        if (asked === 'sanitize' && !isModal() && (await finishBefore(app, t('nettoyage')))) openCleaning(app);
      }),
    ),
};
