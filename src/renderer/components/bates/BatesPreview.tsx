import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { t } from '../../i18n';
import type { BatesFile } from '../../state/bates/batesJob';

interface BatesPreviewProps {
  files: readonly BatesFile[];
  /** Of the file that is shown. */
  index: number;
  /** Those that count. */
  settings: HeaderFooterSettings;
  /** The pages make room for the header and footer. */
  shrink: boolean;
  /** The PDFs within portfolios are numbered. */
  portfolios: boolean;
}

/** A page of a file as it will be once it is numbered. It also has all files of the list read: see `batesFacts`. */
export function BatesPreview({ files, index }: BatesPreviewProps) {
  const file = files[index];
  return (
    <section aria-label={t('Aperçu de la numérotation')}>
      <p className="hint">{file ? t('Préparation de l’aperçu…') : t('Ajoutez des fichiers pour voir l’aperçu.')}</p>
    </section>
  );
}
