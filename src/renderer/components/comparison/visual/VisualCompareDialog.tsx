/*
 * Asks for the reference and the options of a visual comparison. Both live in the dialog's own
 * state and leave it in one piece through onRun when the user confirms. Picking a file and doing
 * the comparison are left to the callbacks, so the dialog itself touches neither files nor the
 * document.
 */
import { useState } from 'react';
import {
  DEFAULT_VISUAL,
  PRECISIONS,
  type Precision,
  type VisualOptions,
} from '../../../../core/comparison/visual/precision';
import { t } from '../../../i18n';
import type { DocumentFile } from '../../../pdf/opening/source';
import { Button } from '../../kit/controls/Button';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Checkbox, Field, FieldGroup, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

/**
 * Built once when the module loads, so the labels keep the language that t used at that moment.
 * Object.entries widens the keys to string, hence the cast.
 */
const CHOICES = Object.entries(PRECISIONS).map(([value, { label }]) => ({
  value: value as Precision,
  label: t(label),
}));

interface VisualCompareDialogProps {
  /** Asks for another version. Null when the user chooses none. */
  onPick(): Promise<DocumentFile | null>;
  /**
   * Gets both values as they stand at the time of confirming. Nothing is awaited, as the return
   * type says.
   */
  onRun(reference: DocumentFile, options: VisualOptions): void;
  onClose(): void;
}

export function VisualCompareDialog({ onPick, onRun, onClose }: VisualCompareDialogProps) {
  // Undefined until a version has been picked, and so long the answer carries a refusal text. When
  // a later pick ends with null, the earlier choice stays.
  const [reference, setReference] = useState<DocumentFile>();
  const [options, setOptions] = useState(DEFAULT_VISUAL);
  // Lays the changed field over the present options: a new colour leaves the precision and both
  // checkboxes as they were.
  const change = (changed: Partial<VisualOptions>) => setOptions({ ...options, ...changed });
  return (
    <Dialog
      title={t('Comparaison visuelle')}
      size="medium"
      onClose={onClose}
      answer={{
        label: t('Comparer'),
        // The dialog closes right after starting the run, so progress and failures have to be
        // shown elsewhere.
        give() {
          if (reference) onRun(reference, options);
          onClose();
        },
        refusal: reference ? '' : t('Choisissez un document de référence.'),
      }}
    >
      <p className="hint">
        {t(
          'Les pages du document ouvert et celles de la référence sont comparées en images, page par page : changements de mise en page, d’images, de tampons et de dessins compris. Le rapport montre les deux pages côte à côte, zones différentes encadrées.',
        )}
      </p>
      <FieldGroup label={t('Document de référence')}>
        <Button onClick={async () => setReference((await onPick()) ?? reference)}>
          {reference ? t('Changer…') : t('Choisir…')}
        </Button>
        <span>{reference?.name ?? t('(aucun)')}</span>
      </FieldGroup>
      <Field label={t('Précision')}>
        <Select value={options.precision} options={CHOICES} onChange={precision => change({ precision })} />
      </Field>
      <Field label={t('Couleur des zones différentes')}>
        <ColorInput value={options.color} onChange={color => change({ color })} />
      </Field>
      <Checkbox
        label={t('Montrer aussi les pages identiques dans le rapport')}
        checked={options.showIdentical}
        onChange={showIdentical => change({ showIdentical })}
      />
      <Checkbox
        label={t('Ignorer les commentaires du fichier')}
        checked={options.ignoreComments}
        onChange={ignoreComments => change({ ignoreComments })}
      />
    </Dialog>
  );
}
