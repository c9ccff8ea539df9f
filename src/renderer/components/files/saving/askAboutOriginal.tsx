import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';

type Answer = 'here' | 'saveAs' | null;

/** The file in whose place the document would go is the only one of its kind. Who presses Enter unread keeps it. */
export const askAboutOriginal = (title: string, sentences: readonly string[]) =>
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
      <Dialog title={title} size="small" footer={footer} onClose={() => done(null)}>
        {sentences.map(sentence => (
          <p key={sentence}>{sentence}</p>
        ))}
      </Dialog>
    );
  });
