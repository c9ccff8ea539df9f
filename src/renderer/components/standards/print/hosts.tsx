/*
 * Shows the choice and the report of a print copy as `printCopies` asks for them. The dialogs and
 * the saving code come through dynamic imports. A choice leads to `saveStandard`, which sets
 * `standardReport` and so brings up the second dialog.
 */
import { printCopies } from '../../../state/printCopies';
import { endCopyTraces } from '../../../state/redaction/redactionTraces';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const StandardChoiceDialog = lateDialog(() => import('./StandardChoiceDialog'));
const StandardReportDialog = lateDialog(() => import('./StandardReportDialog'));

export function ChoiceHost() {
  const app = useAppWindow();
  const close = () => app.set(printCopies, { standardOpen: false });
  return (
    useSlice(printCopies).standardOpen && (
      <StandardChoiceDialog
        onChoose={async (standard, options) => {
          // Closed before the import and the save are awaited, or the choice would stay open
          // during both.
          close();
          const { saveStandard } = await import('./saveStandard');
          await saveStandard(app, { standard, ...options });
        }}
        onClose={close}
      />
    )
  );
}

export function ReportHost() {
  const app = useAppWindow();
  const { standardReport } = useSlice(printCopies);
  function close() {
    endCopyTraces(app);
    app.set(printCopies, { standardReport: null });
  }
  return standardReport && <StandardReportDialog {...standardReport} onClose={close} />;
}
