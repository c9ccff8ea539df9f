import { useState } from 'react';
import { describeSequence } from '../../../../core/batch/describeSequence';
import { type BatchChoices, type BatchSequence, sequenceName } from '../../../../core/batch/sequence';
import { allProfiles } from '../../../../core/creationProfiles/builtinProfiles';
import { t } from '../../../i18n';
import { batchSequences, keepSequence, nameSequence, removeSequence } from '../../../state/batch/sequences';
import { loadProfiles } from '../../../state/creationProfiles/profiles';
import { ShelfPicker } from '../../kit/controls/ShelfPicker';
import { askConfirm } from '../../kit/dialogs/prompts';

interface SequencePickerProps {
  value: BatchChoices;
  onPick(choices: BatchChoices, sequence: BatchSequence): void;
}

/** Takes up what was chosen for other files, and keeps under a name what is chosen now. */
export function SequencePicker({ value, onPick }: SequencePickerProps) {
  const sequences = batchSequences.useEntries();
  const [note, setNote] = useState('');
  /** What the one that was picked last does. */
  const [summary, setSummary] = useState('');

  function begin() {
    setNote('');
    setSummary('');
  }

  async function pick(sequence: BatchSequence) {
    const { settings } = sequence;
    const profiles = allProfiles(await loadProfiles());
    const isGone = !!settings.profileId && !profiles.some(({ id }) => id === settings.profileId);
    const profileId = isGone ? '' : settings.profileId;
    // A sequence that names no folder leaves the present one.
    const folder = settings.folder ?? value.settings.folder;
    onPick({ settings: { ...settings, folder, profileId }, security: null, signature: null }, sequence);
    setNote([loaded(sequence), isGone && t('Son profil de création n’existe plus.')].filter(Boolean).join(' '));
    setSummary(describeSequence(sequence));
  }

  async function save(typed: string) {
    begin();
    await keepSequence(typed, value);
    const name = sequenceName(typed);
    setNote(t('Séquence « {x} » enregistrée.', { x: name }));
    return name;
  }

  async function rename(sequence: BatchSequence, typed: string) {
    begin();
    await nameSequence(sequence, typed);
    setNote(t('Séquence renommée.'));
    return sequenceName(typed);
  }

  async function remove(sequence: BatchSequence) {
    const { name } = sequence;
    const question = {
      title: t('Supprimer la séquence'),
      message: t('Supprimer la séquence « {name} » ?', { name }),
      confirm: t('Supprimer'),
    };
    if (!(await askConfirm(question))) return;
    begin();
    await removeSequence(sequence);
    setNote(t('Séquence « {name} » supprimée.', { name }));
  }

  return (
    <>
      <ShelfPicker
        label={t('Séquence')}
        entries={sequences}
        keepsName
        texts={{
          name: t('Nom de la séquence'),
          placeholder: t('Nom (ex. Courrier numérisé)'),
          save: t('Enregistrer la séquence'),
          saveTitle: t(
            'Garder les opérations et l’enregistrement choisis sous ce nom (mot de passe et signature : redemandés à chaque fois)',
          ),
          remove: t('Supprimer'),
          rename: t('Renommer'),
          unpicked: t('— choisir une séquence enregistrée —'),
          empty: t('— aucune séquence enregistrée —'),
        }}
        onPick={pick}
        onSave={save}
        onDelete={remove}
        onRename={rename}
      />
      {note && (
        <p className="hint" role="status">
          {note}
          {summary && <br />}
          {summary}
        </p>
      )}
    </>
  );
}

function loaded({ name, protect, sign }: BatchSequence): string {
  const missing = [
    protect && t('le mot de passe (Protéger par mot de passe)'),
    sign && t('la signature (Signer numériquement)'),
  ].filter(Boolean);
  return missing.length
    ? t('Séquence « {name} » chargée : redonnez {join}, ils ne sont jamais enregistrés.', {
        name,
        join: missing.join(t(' et ')),
      })
    : t('Séquence « {name} » chargée.', { name });
}
