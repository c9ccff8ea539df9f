/*
 * Asks whether numbering goes on after the previous work or starts again, showing the number each
 * choice begins with. The answer is 'goOn', 'again' or null; no setting is changed here, so
 * applying it is up to the caller.
 */
import { type BatesResume, resumed } from '../../../core/bates/resume';
import { batesNumber } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { t } from '../../i18n';
import { ChoiceDialog } from '../kit/dialogs/ChoiceDialog';
import { showPrompt } from '../kit/dialogs/prompts';

/** Two exhibits with one number are worse than a question. Null when the user leaves it. */
export function askRepeated(settings: HeaderFooterSettings, previous: BatesResume) {
  // Both numbers are worked out for position 1, once with the settings as given and once with
  // those resumed after `previous`.
  const first = batesNumber(settings.bates, 1);
  const next = batesNumber(resumed(settings, previous).bates, 1);
  return showPrompt<'goOn' | 'again' | null>(done => (
    <ChoiceDialog
      title={t('Ces numéros ont déjà été donnés')}
      text={t(
        'Le travail précédent est allé jusqu’au numéro {last}. Si vous recommencez, supprimez les fichiers qu’il a numérotés : sinon, deux pages porteront le même numéro.',
        { last: previous.last },
      )}
      choices={[
        ['goOn', t('Poursuivre à {next}', { next })],
        ['again', t('Recommencer à {first}', { first })],
      ]}
      onChoose={done}
      onClose={() => done(null)}
    />
  ));
}
