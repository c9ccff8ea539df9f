import { type SaveFailure, writeFailureText } from '../../../../core/saving/saveFailure';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { showPrompt } from '../../kit/prompts';

/** The file to be replaced is not what the user has opened, or not there. Null leaves it as it is. */
export const askAboutConflict = (conflict: SaveFailure) =>
  showPrompt<'here' | 'saveAs' | null>(done => <ConflictPrompt {...conflict} done={done} />);

function ConflictPrompt({ reason, location, done }: SaveFailure & { done(answer: 'here' | 'saveAs' | null): void }) {
  const name = fileName(location);
  const isGone = reason === 'fileGone';
  const answer = (label: string, value: 'here' | 'saveAs' | null, isMain = false) => (
    <Button kind={isMain ? 'primary' : undefined} autoFocus={isMain} onClick={() => done(value)}>
      {label}
    </Button>
  );
  const footer = (
    <>
      {answer(t('Annuler'), null)}
      {answer(isGone ? t('Enregistrer ici') : t('Remplacer'), 'here')}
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
          : t(
              '« Remplacer » y met votre version, et ces autres modifications sont perdues. « Enregistrer sous… » garde les deux.',
            )}
      </p>
    </Dialog>
  );
}
