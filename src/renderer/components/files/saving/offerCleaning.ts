import { cleaningUi, offerAfterRedaction, owesOffer } from '../../../state/cleaning';
import { loadDocOptions } from '../../../state/files/docOptions';
import { savingUi } from '../../../state/files/saving';
import { showsTraces } from '../../../state/redaction/redactionTraces';
import { hasUnsaved } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { isModal } from '../../kit/keys/focus';

/** One notice at most follows a save: where redacted words are still read somewhere, their list offers the same. */
export async function offerCleaning(app: AppWindow) {
  const isWished = loadDocOptions().proposeClean === 'save';
  if (!isWished && !app.get(owesOffer)) return;
  const hasList = await showsTraces(app);
  // The user has gone on meanwhile: he is asked when he closes the document.
  if (hasList || isModal() || app.get(hasUnsaved)) return;
  // The question says it, too.
  app.set(savingUi, { notice: null });
  if (app.get(owesOffer)) offerAfterRedaction(app, 'saved');
  else if (isWished) app.set(cleaningUi, { question: 'saved' });
}
