/*
 * Asks before a document leaves with layers that are hidden in the given pages. Without such
 * layers the answer is yes at once, and no dialog opens.
 */
import type { Pages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { aboutShownAgain, hiddenLayers, listLayers } from '../saving/hiddenLayers';

/** `file` is what leaves, where that is the opened file itself. */
export async function agreesToHiddenLayers(app: AppWindow, pages: Pages, file?: DocumentSource) {
  const hidden = await hiddenLayers(app, pages);
  if (!hidden.length) return true;
  const message = t(
    'Des calques masqués partent avec le document, et le destinataire pourra les afficher : {list}. Pour les retirer, annulez, puis aplatissez-les dans le volet Calques. Continuer ?',
    { list: listLayers(hidden) },
  );
  // Only a file that leaves as it was opened can have this extra sentence; for a built copy `file`
  // is undefined and the message stands alone.
  const shownAgain = file && (await aboutShownAgain(file));
  return askConfirm({
    title: t('Calques masqués'),
    message: shownAgain ? `${shownAgain} ${message}` : message,
    confirm: t('Continuer'),
  });
}
