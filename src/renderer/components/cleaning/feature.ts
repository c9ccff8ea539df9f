import { owesOffer } from '../../state/cleaning';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { ChoosingHost, OfferHost, QuestionHost } from './hosts';
import { openCleaning } from './openCleaning';

/** What nobody sees of a document, but its file still tells. */
export const cleaningFeature: Feature = {
  commands: { sanitize: app => openCleaning(app) },
  dialogs: { cleaning: ChoosingHost, cleaningQuestion: QuestionHost, cleaningOffer: OfferHost },
  start: app => watch(app, owesOffer, owes => owes, app.platform.tabs.setUncleaned),
};
