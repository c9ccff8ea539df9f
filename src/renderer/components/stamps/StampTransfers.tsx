import { useState } from 'react';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { StampExportChoice } from './StampExportChoice';
import { exportStamps, importStampFolder } from './stampFolders';
import { TransferButtons } from './TransferButtons';

/** Under the panel: how stamps come in and go out. */
export function StampTransfers({ count, onCreate }: { count: number; onCreate(): void }) {
  const app = useAppWindow();
  const [exporting, setExporting] = useState(false);
  return (
    <footer>
      {exporting && (
        <StampExportChoice
          count={count}
          onExport={format => {
            setExporting(false);
            void exportStamps(app, format);
          }}
          onCancel={() => setExporting(false)}
        />
      )}
      <TransferButtons
        importLabel={t('Importer…')}
        count={count}
        exporting={exporting}
        onImport={() => void importStampFolder(app)}
        onExporting={setExporting}
      />
      <Button kind="primary" onClick={onCreate}>
        {t('Créer')}
      </Button>
    </footer>
  );
}
