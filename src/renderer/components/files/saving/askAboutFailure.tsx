import type { SaveErrorInfo } from '../../../state/files/saving';
import { showPrompt } from '../../kit/dialogs/prompts';
import { SaveErrorDialog } from './SaveErrorDialog';

type Way = 'here' | 'saveAs';

/** What is to be written is made: it goes there after all, or elsewhere. Null gives it up. */
export const askAboutFailure = ({ message, location, backup }: SaveErrorInfo, ways: readonly Way[]) =>
  showPrompt<Way | null>(done => {
    const way = (to: Way) => (ways.includes(to) ? () => done(to) : undefined);
    return (
      <SaveErrorDialog
        message={message}
        location={location}
        backup={backup}
        retry={way('here')}
        saveAs={way('saveAs')}
        onClose={act => (act ? act() : done(null))}
      />
    );
  });
