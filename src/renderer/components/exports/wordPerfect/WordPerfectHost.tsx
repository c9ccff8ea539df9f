import { documentState } from '../../../state/document/document';
import { wordPerfectUi } from '../../../state/exports/wordPerfect';
import { selection } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { numbersOf } from '../../pages/arrangePages';
import { exportWordPerfect } from './exportWordPerfect';
import { WordPerfectDialog } from './WordPerfectDialog';

export default function WordPerfectHost() {
  const app = useAppWindow();
  const { open } = useSlice(wordPerfectUi);
  const { pages } = useSlice(documentState);
  const only = open === 'rtf' ? 'rtf' : undefined;
  return (
    <WordPerfectDialog
      only={only}
      pageCount={pages.length}
      selected={numbersOf(app, app.get(selection).pages)}
      onExport={choice => exportWordPerfect(app, { ...choice, only })}
      onClose={() => app.set(wordPerfectUi, { open: null })}
      settingsOnly={open === 'settings'}
    />
  );
}
