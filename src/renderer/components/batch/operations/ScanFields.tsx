/*
 * Shows the preparations for scanned pages as a group of checkboxes driven by one table. The value
 * belongs to the parent: a tick sends a copy with a single key changed. Turning pages upright
 * depends on text recognition, so that box is also governed by `hasOcr`.
 */
import type { ScanPreparation } from '../../../../core/batch/options';
import { t } from '../../../i18n';
import { Checkbox, FieldGroup } from '../../kit/controls/fields';

/**
 * The order here is the order on screen. The keys are checked against ScanPreparation, and the
 * labels are translated once, when the module loads.
 */
const STEPS: readonly [key: keyof ScanPreparation, label: string, title: string][] = [
  ['straighten', t('Redresser'), t('Pages scannées de travers : redressées dans le fichier')],
  [
    'orient',
    t('Remettre à l’endroit'),
    t(
      'Pages scannées à l’envers ou sur le côté : remises à l’endroit (la lecture du texte trouve le bon sens ; cochez la reconnaissance du texte)',
    ),
  ],
  ['clean', t('Nettoyer'), t('Bords noirs du scanner et poussières isolées passés en blanc')],
  [
    'removeBlank',
    t('Retirer les pages blanches'),
    t('Pages vierges (versos blancs d’un chargeur recto verso) retirées'),
  ],
];

interface ScanFieldsProps {
  value: ScanPreparation;
  hasOcr: boolean;
  disabled: boolean;
  onChange(value: ScanPreparation): void;
}

/** What is done to scanned pages before all else. */
export function ScanFields({ value, hasOcr, disabled, onChange }: ScanFieldsProps) {
  return (
    <div className="batch-operation">
      <FieldGroup label={t('Pages numérisées (pages sans texte) :')}>
        {STEPS.map(([key, label, title]) => {
          // Only the display is held back, not the value. With `orient` true and `hasOcr` false
          // the box is unticked and disabled, yet `orient` stays true, so the tick returns when
          // recognition is switched on.
          const lacksText = key === 'orient' && !hasOcr;
          return (
            <Checkbox
              key={key}
              label={label}
              title={title}
              disabled={disabled || lacksText}
              checked={value[key] && !lacksText}
              onChange={on => onChange({ ...value, [key]: on })}
            />
          );
        })}
      </FieldGroup>
      {!hasOcr && <p className="hint">{t('« Remettre à l’endroit » demande la reconnaissance du texte (OCR).')}</p>}
    </div>
  );
}
