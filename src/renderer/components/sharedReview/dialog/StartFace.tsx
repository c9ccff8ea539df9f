/*
 * The form for starting a review: folder, access code, mode and live sharing. It keeps no choice
 * of its own; each input hands a whole new StartChoice to `onChange`, and the parent passes it
 * back. Nothing is written to the folder from here.
 */
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Checkbox, Field, RadioGroup, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import type { StartChoice } from '../actions';
import { FolderField } from './FolderField';

/**
 * `as const` keeps the values as the literals 'normal' and 'secure', so the picked one fits the
 * mode of a StartChoice; as plain strings they wouldn't.
 */
const MODES = [
  { value: 'normal', label: t('Normal : les participants peuvent enregistrer le document') },
  { value: 'secure', label: t('Sécurisé : seul l’initiateur peut enregistrer le document') },
] as const;

/**
 * Each change spreads the current choice and replaces one field, so the others survive.
 */
export function StartFace({ choice, onChange }: { choice: StartChoice; onChange(choice: StartChoice): void }) {
  const { reviewFiles } = useAppWindow().platform;
  // An attempt separate from the parent's: a failure to pick a folder is shown right under the
  // folder field, while one to start the review appears below the form.
  const { trouble, attempt } = useAttempt();
  async function pickFolder() {
    const title = t('Dossier commun de la relecture (réseau, OneDrive…)');
    // The picker is also given the folder chosen so far.
    const folder = await reviewFiles.pickFolder(title, choice.folder);
    // A cancelled picker gives no folder, and the earlier choice stays. Once there is a folder,
    // the parent enables its start button.
    if (folder) onChange({ ...choice, folder });
  }
  return (
    <>
      <p className="hint">
        {t(
          'Chaque participant ouvre ce même document (enregistré après le démarrage, ou reçu par invitation). Ses commentaires, son curseur et sa vue passent par le dossier commun, sous son nom.',
        )}
      </p>
      <FolderField
        label={t('Dossier commun')}
        placeholder={t('Choisissez un dossier que tous les relecteurs peuvent ouvrir')}
        folder={choice.folder}
        onPick={() => attempt(pickFolder)}
      />
      <Trouble>{trouble}</Trouble>
      <Section icon="lock" title={t('Sécurité')}>
        <Field
          label={t('Code d’accès (facultatif)')}
          hint={t(
            'Le code est demandé à chaque participant qui rejoint la session ; seule son empreinte est écrite dans le dossier commun.',
          )}
        >
          <input
            type="password"
            autoComplete="off"
            value={choice.code}
            onChange={({ target }) => onChange({ ...choice, code: target.value })}
          />
        </Field>
        <RadioGroup
          label={t('Sécurité')}
          value={choice.mode}
          options={MODES}
          onChange={mode => onChange({ ...choice, mode })}
        />
      </Section>
      <Checkbox
        label={t('Partager aussi en temps réel les pages et le texte modifiés (sinon : les commentaires seuls)')}
        checked={choice.live}
        onChange={live => onChange({ ...choice, live })}
      />
      <p className="hint">
        {t(
          'Les fichiers d’origine des pages sont alors copiés dans le dossier commun, avec ce qui se trouve sous les zones à caviarder.',
        )}
      </p>
    </>
  );
}
