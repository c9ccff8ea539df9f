/*
 * Shows the dialog for new pages while the state names a mode, and sends the choice to inserting
 * or to creating accordingly.
 */
import { useEffect } from 'react';
import { pagesUi } from '../../state/pages/pages';
import { listFonts, textStyles } from '../../state/typing/textStyles';
import { useAppWindow, useSlice } from '../../window/hooks';
import { createDocument, insertBlankPages } from './blankPages';
import NewPagesDialog from './NewPagesDialog';

export default function NewPagesHost() {
  const app = useAppWindow();
  const mode = useSlice(pagesUi, ui => ui.newPages);
  const fonts = useSlice(textStyles, ({ installed }) => installed);
  useEffect(() => {
    // Only a new document has a choice of font, so the installed ones aren't listed for inserting.
    if (mode === 'document') void listFonts(app);
  }, [app, mode]);
  // Has to come after the hooks, which React requires to run in the same order at each render.
  if (!mode) return null;
  return (
    <NewPagesDialog
      mode={mode}
      fonts={fonts}
      onApply={choice => (mode === 'insert' ? insertBlankPages : createDocument)(app, choice)}
      onClose={() => app.set(pagesUi, { newPages: null })}
    />
  );
}
