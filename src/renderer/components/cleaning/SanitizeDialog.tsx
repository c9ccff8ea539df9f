/*
 * Lets the user tick what is to be removed from a document and passes the chosen options on. All
 * ticks live in one options object, which begins as value and is changed by the rows, the two
 * selection buttons and the form field list. The rows come from SANITIZE_CHOICES, whose keys are
 * fields of that object, so a choice added there gets its box, its count and its part in both
 * buttons. The inventory only adds counts to the labels and never changes a tick.
 */
import './SanitizeDialog.css';
import { useId, useState } from 'react';
import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Checkbox, type Option, Row, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { foundHint, SANITIZE_CHOICES, type SanitizeChoice } from './sanitizeChoices';

interface SanitizeDialogProps {
  onSanitize(options: SanitizeOptions): void;
  onClose(): void;
  value?: SanitizeOptions;
  actionLabel?: string;
  /** A sentence on what becomes of it. */
  note?: string;
  /** What the document holds of all this, once that is known. */
  inventory?: SanitizeInventory | null;
}

/** What is hidden goes too: who cleans a document before others get it relies on that. */
export const PROPOSED: SanitizeOptions = {
  metadata: true,
  javascript: true,
  attachments: true,
  hiddenLayers: true,
  croppedContent: true,
};

/**
 * Undefined stands for keeping the fields, so options that do not mention formFields show the
 * first entry and count as nothing chosen.
 */
const FORM_FIELDS: readonly Option<SanitizeOptions['formFields']>[] = [
  { value: undefined, label: t('gardés') },
  { value: 'flatten', label: t('aplatis (valeurs gardées, plus modifiables)') },
  { value: 'remove', label: t('retirés') },
];

/** What nobody sees of a document, but its file still tells: which of it is to go. */
export function SanitizeDialog({
  onSanitize,
  onClose,
  value = PROPOSED,
  actionLabel = t('Nettoyer et enregistrer sous…'),
  note = t('Le résultat est enregistré dans un nouveau fichier : le document ouvert ne change pas.'),
  inventory,
}: SanitizeDialogProps) {
  // Read at the first render only; a later change of value does not reach the open dialog.
  const [options, setOptions] = useState(value);
  const { links = false, allLinks = false, formFields, password } = options;
  const change = (changed: SanitizeOptions) => setOptions({ ...options, ...changed });
  // Looks at the rows and the form fields alone. A password carried along or the detail tick for
  // links does not make an answer by itself.
  const isEmpty = !formFields && !SANITIZE_CHOICES.some(({ key }) => options[key]);

  // Keeps a form field choice already made: 'remove' stays, and only undefined becomes 'flatten'.
  // The tick for links within the document is left as it is, since it is not one of
  // SANITIZE_CHOICES.
  const selectAll = () =>
    change({
      ...Object.fromEntries(SANITIZE_CHOICES.map(({ key }) => [key, true])),
      formFields: formFields ?? 'flatten',
    });
  // Replaces the object and does not merge into it, so optional choices disappear, form fields
  // included. The password has no box here and would be lost without being copied over.
  const selectNone = () =>
    setOptions({ metadata: false, javascript: false, attachments: false, ...(password !== undefined && { password }) });

  // Closes without waiting for the cleaning, which the caller carries on with.
  function clean() {
    onSanitize(options);
    onClose();
  }

  // The refusal is false while something is ticked. With nothing ticked it is the reason shown to
  // the user, and clean does not run. The detail box for links shows links && allLinks: unticking
  // links empties and disables it, but its own choice comes back when links is ticked again.
  return (
    <Dialog
      title={t('Nettoyer le document')}
      size="medium"
      onClose={onClose}
      answer={{ label: actionLabel, give: clean, refusal: isEmpty && t('Cochez au moins un élément à retirer') }}
    >
      <p className="hint">
        {t('Retire les informations cachées avant de diffuser le document.')} {note}
      </p>
      <Row>
        <Button onClick={selectAll}>{t('Tout sélectionner')}</Button>
        <Button onClick={selectNone}>{t('Tout désélectionner')}</Button>
      </Row>
      <div className="cleaning-choices">
        {SANITIZE_CHOICES.map(({ key, ...choice }) => (
          <div key={key}>
            <Choice
              {...choice}
              inventory={inventory}
              checked={!!options[key]}
              onChange={isChosen => change({ [key]: isChosen })}
            />
            {key === 'links' && (
              <div className="choice-details">
                <Checkbox
                  label={
                    t(
                      'Aussi les liens vers une page du document (sommaire, renvois) : le lien est retiré, le texte reste',
                    ) + foundHint(inventory?.internalLinks)
                  }
                  disabled={!links}
                  checked={links && allLinks}
                  onChange={allLinks => change({ allLinks })}
                />
              </div>
            )}
          </div>
        ))}
      </div>
      <Select
        label={t('Champs de formulaire') + foundHint(inventory?.fields)}
        value={formFields}
        options={FORM_FIELDS}
        onChange={formFields => change({ formFields })}
      />
    </Dialog>
  );
}

/**
 * The key is left out because the parent uses it itself, to list the rows and to find the option
 * to change.
 */
interface ChoiceProps extends Omit<SanitizeChoice, 'key'> {
  inventory: SanitizeInventory | null | undefined;
  checked: boolean;
  onChange(checked: boolean): void;
}

/**
 * Here found names the field of the inventory that holds the count for this row. Until the
 * inventory is there, foundHint gets undefined.
 */
function Choice({ label, hint, found, feminine, inventory, checked, onChange }: ChoiceProps) {
  // Each row needs an id of its own, so that a screen reader reads the hint that belongs to its
  // box.
  const hintId = useId();
  return (
    <>
      <Checkbox
        label={label + foundHint(inventory?.[found], feminine)}
        aria-describedby={hintId}
        checked={checked}
        onChange={onChange}
      />
      <p id={hintId} className="hint choice-details">
        {hint}
      </p>
    </>
  );
}
