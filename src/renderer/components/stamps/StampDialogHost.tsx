import { stampDialog } from '../../state/stampDialog';
import { useStamps } from '../../state/stampLibrary';
import { useAppWindow, useSlice } from '../../window/hooks';
import { StampDialog } from './StampDialog';
import { addStamp, deleteStamp } from './stampActions';
import { exportStamps, importStampFolder, pickStampFile } from './stampFolders';

/** The dialog, for the user's stamps. */
export default function StampDialogHost() {
  const app = useAppWindow();
  const open = useSlice(stampDialog, dialog => dialog.open);
  return (
    <StampDialog
      stamps={useStamps()}
      initial={open?.draft}
      pickFile={pickStampFile}
      onCreate={stamp => addStamp(app, stamp)}
      onImportFolder={importStampFolder}
      onExport={exportStamps}
      onDelete={stamp => deleteStamp(app, stamp)}
      onClose={() => app.set(stampDialog, { open: null })}
    />
  );
}
