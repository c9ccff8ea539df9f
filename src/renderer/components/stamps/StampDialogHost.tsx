import { stampDialog } from '../../state/stamps/stampDialog';
import { useStamps } from '../../state/stamps/stampLibrary';
import { useAppWindow, useSlice } from '../../window/hooks';
import { StampDialog } from './StampDialog';
import { addStamp, deleteStamp, tellTaken } from './stampActions';
import { exportStamps, importStampFolder, pickStampFile } from './stampFolders';

/** The dialog, for the user's stamps. */
export default function StampDialogHost() {
  const app = useAppWindow();
  const open = useSlice(stampDialog, dialog => dialog.open);
  const stamps = useStamps();
  function close() {
    app.set(stampDialog, { open: null });
    // A new one is set by the next click on a page, which is free now.
    tellTaken(app, stamps);
  }

  return (
    <StampDialog
      stamps={stamps}
      initial={open?.draft}
      pickFile={pickStampFile}
      onCreate={stamp => addStamp(app, stamp)}
      onImportFolder={importStampFolder}
      onExport={exportStamps}
      onDelete={stamp => deleteStamp(app, stamp)}
      onClose={close}
    />
  );
}
