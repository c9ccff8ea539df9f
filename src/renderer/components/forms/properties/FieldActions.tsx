import { useState } from 'react';
import type { Pages } from '../../../../core/document/pageList';
import type { FormAction } from '../../../../core/forms/actions/formAction';
import type { FieldTrigger, TriggerAction } from '../../../../core/forms/fields/formField';
import { t } from '../../../i18n';
import { ButtonActionFields } from '../../actions/ButtonActionFields';
import { optionsOf, Select } from '../../kit/controls/fields';

const FIELD_TRIGGER_LABELS = optionsOf<FieldTrigger>({
  click: t('Au clic (bouton relâché)'),
  enter: t('Quand la souris entre'),
  exit: t('Quand la souris sort'),
  focus: t('À l’entrée dans le champ'),
  blur: t('À la sortie du champ'),
});

interface FieldActionsProps {
  actions: readonly TriggerAction[];
  /** For which the file has an action that can't be shown. */
  kept: readonly FieldTrigger[];
  fieldNames: readonly string[];
  pages: Pages;
  onChange(actions: TriggerAction[]): void;
  trouble(action: FormAction): string | undefined;
}

export function FieldActions({ actions, kept, fieldNames, pages, onChange, trouble }: FieldActionsProps) {
  const [trigger, setTrigger] = useState<FieldTrigger>('click');
  const actionOf = (trigger: FieldTrigger) => actions.find(one => one.trigger === trigger)?.action;
  const acts = (trigger: FieldTrigger) =>
    (actionOf(trigger)?.kind ?? (kept.includes(trigger) ? '' : 'none')) !== 'none';
  const action = actionOf(trigger) ?? (kept.includes(trigger) ? undefined : ({ kind: 'none' } as const));

  function change(action: FormAction) {
    const others = actions.filter(one => one.trigger !== trigger);
    // "None" takes away what the file has.
    onChange(action.kind === 'none' && !kept.includes(trigger) ? others : [...others, { trigger, action }]);
  }
  return (
    <>
      <Select
        label={t('Déclencheur')}
        value={trigger}
        options={FIELD_TRIGGER_LABELS.map(({ value, label }) => ({ value, label: acts(value) ? `${label} •` : label }))}
        onChange={setTrigger}
      />
      <ButtonActionFields
        key={trigger}
        action={action}
        onAction={change}
        fieldNames={fieldNames}
        pages={pages}
        trouble={action && trouble(action)}
      />
      {!action && (
        <p className="hint">
          {t('Une action qui ne peut pas être montrée ici. Elle reste, sauf si vous en choisissez une autre.')}
        </p>
      )}
    </>
  );
}
