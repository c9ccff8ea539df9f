/*
 * Shows a chosen folder with its button, and says below why it can't be used. The folder belongs
 * to the caller: a pick goes out through onChange, comes back as a prop, and is then tried anew.
 */
import { t, ts } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { useAnswer } from './useAnswer';

interface FolderFieldProps {
  label: string;
  folder: string;
  /** Null when the user cancels. */
  pick(): Promise<string | null>;
  tryFolder(folder: string): Promise<void>;
  onChange(folder: string): void;
}

/** The field tells now why the folder can't be used, and not at night when files arrive. */
export function FolderField({ label, folder, pick, tryFolder, onChange }: FolderFieldProps) {
  const { trouble, attempt } = useAttempt();
  // Trying turns into a sentence: empty when the folder works, the described error when it
  // doesn't. An empty folder isn't tried at all.
  const refusal = useAnswer(
    async () => (folder ? tryFolder(folder).then(() => '', describeLoadError) : ''),
    folder,
    '',
  );
  const choose = () =>
    attempt(async () => {
      const picked = await pick();
      // Null after a cancel leaves the former folder in place.
      if (picked) onChange(picked);
    });
  return (
    <div className="watch-folder">
      <Row>
        <span>{label}</span>
        <Button aria-label={`${label} ${t('Choisir…')}`} onClick={choose}>
          {t('Choisir…')}
        </Button>
      </Row>
      <strong title={folder}>{folder || ts('(aucun)', '(aucun dossier)')}</strong>
      <Trouble>{trouble || refusal}</Trouble>
    </div>
  );
}
