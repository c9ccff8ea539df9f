import { useState } from 'react';
import type { ThumbnailMode } from '../../../../core/thumbnails/thumbnail';
import { t } from '../../../i18n';
import { RadioGroup } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface ThumbnailsDialogProps {
  current: ThumbnailMode;
  /** How many pages of the file have one today. */
  embeddedCount: number;
  onApply(mode: ThumbnailMode): void;
  onClose(): void;
}

const MODES = [
  { value: 'keep', label: t('Laisser telles quelles') },
  { value: 'embed', label: t('Incorporer les vignettes (refaites à chaque enregistrement)') },
  { value: 'remove', label: t('Supprimer les vignettes du fichier') },
] as const;

export function ThumbnailsDialog({ current, embeddedCount: count, onApply, onClose }: ThumbnailsDialogProps) {
  const [mode, setMode] = useState<ThumbnailMode>(current);
  const title = t('Vignettes incorporées');
  return (
    <Dialog title={title} size="small" onClose={onClose} answer={{ label: t('OK'), give: () => onApply(mode) }}>
      <p className="hint">
        {t(
          'Certains lecteurs affichent les vignettes rangées dans le fichier sans dessiner les pages. Elles alourdissent un peu le fichier.',
        )}{' '}
        {t('Pages qui en ont une aujourd’hui : {count}.', { count })}
      </p>
      <RadioGroup label={title} value={mode} options={MODES} onChange={setMode} />
      <p className="hint">{t('Appliqué à l’enregistrement du document (sauf document protégé).')}</p>
    </Dialog>
  );
}
