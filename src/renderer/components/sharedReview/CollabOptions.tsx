/*
 * Shows the options of shared reviews and saves each change at once, without a button to confirm.
 * The fields display what `useCollabPrefs` gives, and their changes pass through `change` into the
 * saved preferences. Visibility depends on the folder: without one the checkbox is disabled, and
 * clearing the folder switches visibility off in the same save.
 */
import { t } from '../../i18n';
import {
  LONGEST_NICKNAME,
  loadCollabPrefs,
  saveCollabPrefs,
  useCollabPrefs,
} from '../../state/sharedReview/collabPrefs';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, Field, Trouble } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { FolderField } from './dialog/FolderField';

export function CollabOptions() {
  const { reviewFiles } = useAppWindow().platform;
  const { folder, visible, nickname } = useCollabPrefs();
  const { trouble, attempt } = useAttempt();
  // Merges into the preferences as they are saved now, not as they were last rendered. The folder
  // dialog can stay open for long, and what changed meanwhile would otherwise be overwritten.
  const change = (changed: Partial<ReturnType<typeof loadCollabPrefs>>) =>
    saveCollabPrefs({ ...loadCollabPrefs(), ...changed });
  // Called through `attempt`, which supplies the `trouble` shown below the folder.
  async function pickFolder() {
    const title = t('Dossier commun des relectures (réseau de la mairie, OneDrive…)');
    const picked = await reviewFiles.pickFolder(title, folder);
    // An empty answer leaves the folder as it was.
    if (picked) change({ folder: picked });
  }
  return (
    <Section icon="people" title={t('Relecture partagée')}>
      <FolderField
        label={t('Dossier commun')}
        name={t('Dossier commun des relectures')}
        placeholder={t('aucun')}
        folder={folder}
        onPick={() => attempt(pickFolder)}
      >
        {folder && <Button onClick={() => change({ folder: '', visible: false })}>{t('Effacer')}</Button>}
      </FolderField>
      <Trouble>{trouble}</Trouble>
      <Field label={t('Surnom montré aux autres participants')}>
        <input
          value={nickname}
          maxLength={LONGEST_NICKNAME}
          placeholder={t('nom d’auteur')}
          onChange={({ target }) => change({ nickname: target.value })}
        />
      </Field>
      <Checkbox
        label={t(
          'Être visible sur le réseau local : les utilisateurs du même dossier commun me voient et peuvent m’inviter',
        )}
        checked={visible}
        disabled={!folder}
        onChange={visible => change({ visible })}
      />
    </Section>
  );
}
