import { scanPrompt } from '../../../state/scanPrompt';
import { useAppWindow } from '../../../window/hooks';
import { ScanPromptDialog } from './ScanPromptDialog';
import { offeredChoices, SCAN_COMMANDS } from './scanQuestion';

export function ScanPromptHost() {
  const app = useAppWindow();
  return (
    <ScanPromptDialog
      offered={offeredChoices(app)}
      onChoose={choice => {
        app.set(scanPrompt, { open: false });
        if (choice !== 'none') app.command(SCAN_COMMANDS[choice]);
      }}
    />
  );
}
