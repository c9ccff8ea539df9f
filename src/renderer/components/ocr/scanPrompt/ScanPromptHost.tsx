/*
 * Links the dialog to the window: an answer closes the prompt and then starts the matching work.
 */
import { documentState } from '../../../state/document/document';
import { scanPrompt } from '../../../state/ocr/scanPrompt';
import { makeEditable } from '../../../state/ocr/startEditable';
import { useAppWindow } from '../../../window/hooks';
import { ScanPromptDialog } from './ScanPromptDialog';
import { SCAN_COMMANDS } from './scanQuestion';

export function ScanPromptHost() {
  const app = useAppWindow();
  return (
    <ScanPromptDialog
      onChoose={async choice => {
        // Closing comes first, so the prompt doesn't stay open during the work, and the current
        // edition is marked as answered.
        app.set(scanPrompt, { open: false, answered: app.get(documentState).edition });
        if (choice === 'editable') await makeEditable(app);
        else if (choice !== 'none') app.command(SCAN_COMMANDS[choice]);
      }}
    />
  );
}
