import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';

type Answer = 'here' | 'saveAs' | null;

/** The file with this name is the only one that still has what the document has lost. Who presses Enter unread keeps it. */
export const askAboutOriginal = (name: string, more: string) =>
  showPrompt<Answer>(done => {
    const answer = (label: string, value: Answer, isMain = false) => (
      <Button kind={isMain ? 'primary' : undefined} autoFocus={isMain} onClick={() => done(value)}>
        {label}
      </Button>
    );
    const footer = (
      <>
        {answer(t('Annuler'), null)}
        {answer(t('Remplacer'), 'here')}
        {answer(t('Enregistrer sous…'), 'saveAs', true)}
      </>
    );
    return (
      <Dialog title={t('Caviardage')} size="small" footer={footer} onClose={() => done(null)}>
        {more && <p>{more}</p>}
        <p>
          {t(
            '« Remplacer » ne laisse de « {name} » que la version caviardée. « Enregistrer sous… » garde aussi l’original entier.',
            { name },
          )}
        </p>
      </Dialog>
    );
  });
