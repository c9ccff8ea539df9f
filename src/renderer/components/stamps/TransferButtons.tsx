import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';

interface TransferButtonsProps {
  importLabel: string;
  /** Of the stamps. */
  count: number;
  /** `StampExportChoice` is open. */
  exporting: boolean;
  disabled?: boolean;
  onImport(): void;
  onExporting(exporting: boolean): void;
}

/** How stamps come in from a folder, and go out to one. */
export function TransferButtons(props: TransferButtonsProps) {
  const { importLabel, count, exporting, disabled = false, onImport, onExporting } = props;
  return (
    <>
      <Button
        title={t('Créer un tampon pour chaque image et chaque PDF d’un dossier')}
        disabled={disabled}
        onClick={onImport}
      >
        {importLabel}
      </Button>
      <Button
        title={t('Enregistrer vos tampons dans un dossier, en PDF ou en images')}
        aria-expanded={exporting}
        disabled={disabled || !count}
        onClick={() => onExporting(!exporting)}
      >
        {t('Exporter…')}
      </Button>
    </>
  );
}
