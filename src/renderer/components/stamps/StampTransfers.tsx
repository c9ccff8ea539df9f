import { useState } from 'react';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/Button';
import { StampExportChoice } from './StampExportChoice';
import { exportStamps, importStampFolder } from './stampFolders';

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
      <Button
        title={t('Créer un tampon pour chaque image et chaque PDF d’un dossier')}
        onClick={() => importStampFolder(app)}
      >
        {t('Importer…')}
      </Button>
      <Button
        title={t('Enregistrer vos tampons dans un dossier, en PDF ou en images')}
        aria-expanded={exporting}
        disabled={!count}
        onClick={() => setExporting(!exporting)}
      >
        {t('Exporter…')}
      </Button>
      <Button kind="primary" onClick={onCreate}>
        {t('Créer')}
      </Button>
    </footer>
  );
}
