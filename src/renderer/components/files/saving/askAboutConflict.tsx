/*
 * Asks what to do when the file at the target is gone or has changed meanwhile. The reason and
 * adds pick the title, the words and the label of the middle button, but the answers stay the same
 * three: 'here', 'saveAs' or null. Each button and the closing of the dialog end in done, which
 * showPrompt hands in.
 */
import { type SaveFailure, writeFailureText } from '../../../../core/saving/saveFailure';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';

/** The file to be replaced is not what the user has opened, or not there. Null leaves it as it is. */
export const askAboutConflict = (conflict: SaveFailure, adds = false) =>
  showPrompt<'here' | 'saveAs' | null>(done => <ConflictPrompt {...conflict} adds={adds} done={done} />);

interface Props extends SaveFailure {
  /** What others have saved stays in the file, as an earlier version. */
  adds: boolean;
  done(answer: 'here' | 'saveAs' | null): void;
}

function ConflictPrompt({ reason, location, adds, done }: Props) {
  const name = fileName(location);
  // A file that is gone outweighs adds: there is nothing to add to, so the button reads «
  // Enregistrer ici » even when adds is true. Only for a file still there does adds choose between
  // « Ajouter », which keeps the changes of others as an earlier version, and « Remplacer », which
  // loses them.
  const isGone = reason === 'fileGone';
  const answer = (label: string, value: 'here' | 'saveAs' | null, isMain = false) => (
    <Button kind={isMain ? 'primary' : undefined} autoFocus={isMain} onClick={() => done(value)}>
      {label}
    </Button>
  );
  // Saving elsewhere is the main button and has the focus, so pressing Enter unread doesn't choose
  // to replace the file.
  const footer = (
    <>
      {answer(t('Annuler'), null)}
      {answer(isGone ? t('Enregistrer ici') : adds ? t('Ajouter') : t('Remplacer'), 'here')}
      {answer(t('Enregistrer sous…'), 'saveAs', true)}
    </>
  );
  return (
    <Dialog
      title={isGone ? t('Le fichier n’est plus là') : t('Le fichier a changé')}
      size="small"
      footer={footer}
      onClose={() => done(null)}
    >
      <p role="alert" className="copyable">
        {isGone
          ? writeFailureText({ cause: reason, path: location })
          : t('« {name} » a changé entre-temps : d’autres modifications y ont été enregistrées.', { name })}
      </p>
      <p>
        {isGone
          ? t('« Enregistrer ici » crée de nouveau le fichier, au même endroit.')
          : adds
            ? t(
                '« Ajouter » y met votre version à la suite : elle ne contient pas ces autres modifications, qui restent dans le fichier comme version précédente. « Enregistrer sous… » la met dans un autre fichier.',
              )
            : t(
                '« Remplacer » y met votre version, et ces autres modifications sont perdues. « Enregistrer sous… » garde les deux.',
              )}
      </p>
    </Dialog>
  );
}
