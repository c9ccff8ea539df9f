import type { ScannerSettings } from '../../../core/scanning/scannerSettings';
import { t } from '../../i18n';

export const SCAN_PAPER_LABELS: Readonly<Record<ScannerSettings['paper'], string>> = {
  a4: t('A4 (210 × 297 mm)'),
  a5: t('A5 (148 × 210 mm)'),
  letter: t('Lettre US'),
  legal: t('Légal US'),
  bed: t('Toute la surface du scanner'),
};

export const SCAN_COLOR_LABELS: Readonly<Record<ScannerSettings['color'], string>> = {
  color: t('Couleur'),
  gray: t('Niveaux de gris'),
  bw: t('Noir et blanc'),
};

export const SCAN_SOURCE_LABELS: Readonly<Record<ScannerSettings['source'], string>> = {
  flatbed: t('Vitre (une page à la fois)'),
  feeder: t('Chargeur de documents'),
  duplex: t('Chargeur recto verso'),
};

export const resolutionLabel = (dpi: number) => t('{dpi} ppp', { dpi });

/** In one line. */
export const describeScannerSettings = ({ dpi, color, paper, source }: ScannerSettings) =>
  [
    resolutionLabel(dpi),
    SCAN_COLOR_LABELS[color].toLowerCase(),
    SCAN_PAPER_LABELS[paper],
    SCAN_SOURCE_LABELS[source].toLowerCase(),
  ].join(', ');
