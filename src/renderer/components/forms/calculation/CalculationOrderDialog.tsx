import './CalculationOrderDialog.css';
import { useState } from 'react';
import { allCalculated, calculationOrder } from '../../../../core/forms/calculation/calculationOrder';
import type { CalculatedField } from '../../../../core/forms/calculation/fieldCalculation';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { documentForm } from '../../../state/forms/forms';
import { setStatus } from '../../../state/frame/status';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';

const namesOf = (fields: readonly CalculatedField[]) => fields.map(({ name }) => name);

/** What is arranged counts once it is confirmed. Readers still calculate each field after those that it needs. */
export default function CalculationOrderDialog({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const form = useSlice(documentForm);
  const chosen = useSlice(documentState, ({ extras }) => extras.calculationOrder);
  const calculated = allCalculated(form.calculated, form.unknown);
  const [names, setNames] = useState(() => {
    const ordered = namesOf(calculationOrder(calculated, chosen ?? form.order));
    // Fields that read each other in a circle are in no order.
    return [...new Set([...ordered, ...namesOf(calculated)])];
  });
  const [selected, select] = useState(names[0]);
  const at = names.indexOf(selected ?? '');
  const applied = namesOf(calculationOrder(calculated, names));

  function apply(order?: readonly string[]) {
    app.doc.updateExtras(({ calculationOrder: _, ...extras }) =>
      order ? { ...extras, calculationOrder: order } : extras,
    );
    setStatus(
      app,
      order
        ? t('Ordre de calcul changé : il sera écrit dans le PDF à l’enregistrement.')
        : t('Ordre de calcul automatique.'),
    );
    onClose();
  }
  const mover = (label: string, by: 1 | -1) => (
    <Button
      {...pressable(!!names[at + by], () =>
        setNames(names.toSpliced(at, 1).toSpliced(at + by, 0, ...names.slice(at, at + 1))),
      )}
    >
      {label}
    </Button>
  );

  const title = t('Ordre de calcul des champs');
  if (!names.length)
    return (
      <Dialog title={title} onClose={onClose}>
        <p>{t('Aucun champ calculé dans ce document.')}</p>
      </Dialog>
    );
  return (
    <Dialog
      title={title}
      onClose={onClose}
      answer={{ label: t('OK'), give: () => apply(names) }}
      aside={
        <Button
          disabled={!chosen}
          title={t('Revenir à l’ordre du fichier, corrigé d’après les dépendances')}
          onClick={() => apply()}
        >
          {t('Ordre automatique')}
        </Button>
      }
    >
      <p className="hint">
        {t(
          'À chaque saisie, les champs calculés sont mis à jour dans cet ordre. Il est écrit dans le PDF à l’enregistrement, et les autres lecteurs le suivent aussi.',
        )}
      </p>
      <div className="calculation-order">
        <select
          // biome-ignore lint/a11y/noAutofocus: the dialog is there for it
          autoFocus
          size={clamp(names.length, 4, 12)}
          aria-label={t('Champs calculés')}
          value={selected}
          onChange={event => select(event.target.value)}
        >
          {names.map((name, index) => (
            <option key={name} value={name} title={name}>
              {index + 1}. {name}
            </option>
          ))}
        </select>
        {mover(`▲ ${t('Monter')}`, -1)}
        {mover(`▼ ${t('Descendre')}`, 1)}
      </div>
      {names.some((name, index) => name !== applied[index]) && (
        <p className="hint" role="status">
          {t('Un champ est toujours calculé après ceux dont il dépend ; l’ordre appliqué sera :')} {applied.join(', ')}
        </p>
      )}
    </Dialog>
  );
}
