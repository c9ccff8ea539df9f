import './FieldDialog.css';
import { type ReactNode, useMemo, useState } from 'react';
import type { Pages } from '../../../../core/document/pageList';
import { type FormAction, withFullAddress } from '../../../../core/forms/actions/formAction';
import { calculationValid } from '../../../../core/forms/calculation/calculationValid';
import { FIELD_KIND_LABELS, isBoxKind } from '../../../../core/forms/fieldKinds';
import type { KeptParts } from '../../../../core/forms/fields/fieldDetails';
import { freeName, nameFault } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { type PropertyChanges, withProperties } from '../../../../core/forms/fields/withProperties';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { TabList, TabPanels } from '../../kit/dialogs/Tabs';
import { ButtonFields } from './ButtonFields';
import { CalculationEditor } from './CalculationEditor';
import { FieldActions } from './FieldActions';
import { FieldLook } from './FieldLook';
import { FormatEditor, formatTrouble } from './FormatEditor';
import { GeneralFields } from './GeneralFields';
import { LockFields } from './LockFields';
import { OptionFields } from './OptionFields';

interface FieldDialogProps {
  /** With all that its file says, once `kept` is there. */
  field: FormField;
  kept: KeptParts | undefined;
  isNew: boolean;
  /** The names that the field can't have. */
  takenNames: readonly string[];
  /** Of the document, in the order of the alphabet. */
  fieldNames: readonly string[];
  /** The names among them that have an answer. */
  answeredNames: readonly string[];
  pages: Pages;
  /** Called with the same field where nothing has changed. */
  onApply(field: FormField): void;
  onDelete(): void;
  /** In place of that: it comes onto every other page too. */
  onClone(field: FormField): void;
  onClose(): void;
}

const TABS = {
  field: t('Champ'),
  look: t('Apparence'),
  input: t('Format de saisie (réponse libre)'),
  actions: t('Actions'),
  format: t('Format et calcul'),
};
type Tab = keyof typeof TABS;

const NOTHING_KEPT: KeptParts = {};

const addressTrouble = (action: FormAction) =>
  withFullAddress(action) ? undefined : t('Adresse à compléter : elle commence par https:// ou mailto:.');

export default function FieldDialog(props: FieldDialogProps) {
  const {
    kept = NOTHING_KEPT,
    isNew,
    takenNames,
    fieldNames,
    answeredNames,
    pages,
    onApply,
    onDelete,
    onClone,
    onClose,
  } = props;
  const [changes, setChanges] = useState<PropertyChanges>({});
  const [choices, setChoices] = useState<string>();
  const [tab, setTab] = useState<Tab>('field');
  const field = { ...props.field, ...changes } as FormField;
  const change = (changed: PropertyChanges) => setChanges(before => ({ ...before, ...changed }));

  const { kind, name, origin, actions = [], inputFormat, calculation, format } = field;
  const others = useMemo(() => {
    // Once it is renamed, its former name stands for nothing, unless the field has other places.
    const isOwn = (other: string) =>
      other === name.trim() || (other === props.field.name && !takenNames.includes(other));
    return answeredNames.filter(other => !isOwn(other));
  }, [answeredNames, name, props.field.name, takenNames]);
  const isReady = !!props.kept;
  const isCalculated = !!calculation || (calculation === undefined && !!kept.calculation);

  const nameTrouble = isNew || name !== props.field.name ? nameFault(name, takenNames) : undefined;
  const actionTrouble = changes.action && addressTrouble(changes.action);
  const isWrongAction = changes.actions?.some(
    ({ action }) => !props.field.actions?.some(before => before.action === action) && addressTrouble(action),
  );
  const isFormatted = kind === 'text' ? !isCalculated : kind === 'dropdown' && !!field.editable;
  const refusals: readonly (readonly [tab: Tab, refusal: string | false | undefined])[] = [
    ['field', nameTrouble && t('Changez le nom du champ.')],
    ['field', kind === 'radio' && !field.exportValue?.trim() && t('Donnez une valeur à ce bouton.')],
    ['field', actionTrouble && t('Complétez l’adresse.')],
    ['actions', isWrongAction && t('Complétez l’adresse.')],
    [kind === 'text' ? 'format' : 'input', isFormatted && formatTrouble(inputFormat) && t('Corrigez le format.')],
    ['format', !calculationValid(calculation) && t('Complétez le calcul.')],
  ];
  const [place, refusal] = refusals.find(([, refusal]) => refusal) ?? [];

  function finish(take: (field: FormField) => void) {
    if (refusal) return;
    take(withProperties(props.field, changes, kept));
    onClose();
  }
  const isCopied = !origin && !['radio', 'signature', 'button'].includes(kind) && pages.length > 1;

  const formatEditor = (
    <FormatEditor
      format={inputFormat}
      keepable={!!kept.inputFormat}
      onChange={inputFormat => change({ inputFormat })}
    />
  );
  const first = (
    <div className="field-parts">
      <GeneralFields
        field={field}
        onChange={change}
        nameTrouble={nameTrouble}
        freeName={nameTrouble && name.trim() ? freeName(name, takenNames) : undefined}
        onCopy={isCopied ? () => finish(onClone) : undefined}
      />
      {kind === 'signature' && (
        <LockFields lock={field.lock} fieldNames={fieldNames} onChange={lock => change({ lock })} />
      )}
      {kind === 'button' && <ButtonFields field={field} {...{ fieldNames, pages, actionTrouble }} onChange={change} />}
      {kind !== 'signature' && kind !== 'button' && (
        <OptionFields {...{ field, kept, choices }} onChange={change} onChoices={setChoices} />
      )}
    </div>
  );
  const parts: { readonly [Id in Tab]: ReactNode } = {
    field: first,
    look: kind !== 'signature' && kind !== 'button' && isReady && (
      <FieldLook
        isTicked={isBoxKind(kind)}
        look={field.appearance ?? {}}
        inFile={props.field.read?.appearance}
        onChange={appearance => change({ appearance })}
      />
    ),
    input: kind === 'dropdown' && field.editable && isReady && formatEditor,
    actions: kind !== 'button' && kind !== 'radio' && isReady && (
      <FieldActions
        actions={actions}
        kept={kept.triggers ?? []}
        {...{ fieldNames, pages }}
        onChange={actions => change({ actions })}
        trouble={addressTrouble}
      />
    ),
    format: kind === 'text' && isReady && (
      <CalculationEditor
        calculation={calculation}
        format={format ?? (inputFormat?.kind === 'number' ? inputFormat.format : undefined)}
        keepable={!!kept.calculation}
        fieldNames={others}
        onChange={(calculation, format) => change({ calculation, format })}
        otherwise={formatEditor}
      />
    ),
  };
  const shown = (Object.keys(TABS) as Tab[]).filter(id => parts[id]);

  return (
    <Dialog
      title={t('{x} — propriétés', { x: t(FIELD_KIND_LABELS[kind]) })}
      size="medium"
      className={kind === 'text' ? 'text-field' : undefined}
      onClose={onClose}
      aside={
        !isNew && (
          <Button
            onClick={() => {
              onDelete();
              onClose();
            }}
          >
            {t('Supprimer le champ')}
          </Button>
        )
      }
      answer={{
        label: isNew ? t('Créer') : t('Appliquer'),
        give: () => finish(onApply),
        refusal: refusal && place !== tab && place ? `${TABS[place]} — ${refusal}` : refusal,
      }}
    >
      {shown.length > 1 && <TabList current={tab} tabs={shown.map(id => [id, TABS[id]])} onChange={setTab} />}
      <TabPanels current={tab} pages={shown.map(id => [id, parts[id]])} />
      <p className="hint">
        {kind === 'signature'
          ? t('Le champ reste vide à l’enregistrement : on y signe ensuite avec Protection > Signature numérique.')
          : t('Le champ devient un champ PDF standard à l’enregistrement ; il se remplit dans tous les lecteurs.')}
      </p>
    </Dialog>
  );
}
