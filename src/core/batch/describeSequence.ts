import { isPdfOutput } from '../document/outputs';
import { t } from '../i18n';
import { STANDARD_INFO } from '../metadata/standard';
import { describeColorProfile } from '../standards/colors/colorProfileChoice';
import { activeCommands } from './activeCommands';
import { isDefaultOrder } from './batchCommands';
import { describeInsert } from './insertPages';
import type { BatchSequence } from './sequence';
import { sequenceBatchOptions } from './sequenceBatchOptions';
import { stampLabel } from './stamp';

/** In a line, what it does to files. */
export function describeSequence({ settings, protect, sign }: BatchSequence): string {
  const options = sequenceBatchOptions(settings, []);
  const { output, ocr, insertPages, stamp, pdfa, standard, colorProfile, combine } = options;
  const toPdf = isPdfOutput(output);
  const formats = [
    output.toUpperCase(),
    pdfa && `PDF/A-${pdfa}`,
    standard && STANDARD_INFO[standard].label,
    options.pdfua && 'PDF/UA',
  ];
  const parts = [
    ocr && (options.ocrAll ? t('OCR de toutes les pages') : t('OCR')),
    options.scanPrep && t('pages numérisées préparées'),
    options.redact && t('caviardage'),
    options.applyMarks && t('biffures appliquées'),
    insertPages && describeInsert(insertPages),
    options.headerFooter && t('en-tête et pied de page'),
    options.watermark && t('filigrane'),
    options.overlay && t('papier à en-tête'),
    stamp && t('tampon « {label} »', { label: stampLabel(stamp.preset) }),
    options.sanitize && t('nettoyage'),
    options.optimize && t('taille réduite'),
    options.web && t('optimisé pour le Web'),
    options.grayscale && t('niveaux de gris'),
    !isDefaultOrder(options.order, activeCommands(options)) && t('ordre des opérations choisi'),
    toPdf && protect && t('mot de passe (demandé)'),
    toPdf && sign && t('signature (demandée)'),
    t('sortie {format}', { format: formats.filter(Boolean).join(' ') }),
    colorProfile && t('profil de couleur {name}', { name: describeColorProfile(colorProfile) }),
    combine && (toPdf ? t('réunis en un PDF') : t('réunis en un seul document')),
  ];
  return parts.filter(Boolean).join(', ');
}
