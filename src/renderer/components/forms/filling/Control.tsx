import { type CSSProperties, memo } from 'react';
import type { Rgb } from '../../../../core/document/color';
import type { FormValue } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import type { PageFrame } from '../../kit/pageFrame';
import { controlPlace, textStyle } from './controlStyle';
import { TextInput } from './TextInput';

export interface ControlProps {
  frame: PageFrame;
  widget: FormWidget;
  /** Among the fields of its page. */
  at: number;
  value: FormValue;
  /** What is being typed, or was refused. */
  typed?: string | undefined;
  refusal?: string | undefined;
  isCalculated: boolean;
  /** Why it can't be filled in. */
  locked?: string | undefined;
  /** The page below shows its answer. */
  isPictured: boolean;
  /** The colours in which the page is read. */
  shown(color: Rgb): string;
  onAnswer(name: string, value: FormValue): void;
}

export interface ControlAttributes {
  id?: string;
  className: string | undefined;
  style: CSSProperties;
  disabled: boolean;
  title: string;
  required: boolean;
  'data-at': number;
  'aria-label': string;
  'aria-invalid'?: boolean;
  'aria-describedby'?: string;
}

export const refusalId = (pageId: string, at: number) => `refusal-${pageId}-${at}`;

function hoverText({ widget: { name, tooltip, required }, isCalculated, locked }: ControlProps): string {
  if (isCalculated) return t('{name} (calculé automatiquement)', { name });
  return locked || tooltip || (required ? t('{name} (obligatoire)', { name }) : name);
}

/** The box in which a field is filled in. It is drawn again only when something of its own changes. */
export const Control = memo((control: ControlProps) => {
  const { frame, widget, at, value, refusal, isCalculated, locked, isPictured, shown, onAnswer } = control;
  const { name, type, exportValue, kind, tooltip } = widget;
  const place = controlPlace(frame, widget);
  const attributes: ControlAttributes = {
    className: classes('field-control', isPictured && 'pictured', type !== 'checkbox' && type !== 'radio' && 'written'),
    style: place,
    disabled: locked !== undefined || widget.readOnly || isCalculated,
    title: hoverText(control),
    required: widget.required,
    'data-at': at,
    'aria-label': tooltip || name,
    ...(refusal !== undefined && { 'aria-invalid': true, 'aria-describedby': refusalId(frame.page.id, at) }),
  };

  if (type === 'checkbox' || type === 'radio') {
    const isOn = kind === 'checkbox' ? value === true : value === exportValue;
    return (
      <input
        {...attributes}
        type={type}
        aria-label={kind === 'radio' ? `${tooltip || name} : ${exportValue}` : attributes['aria-label']}
        name={type === 'radio' ? `${frame.page.id} ${name}` : undefined}
        checked={isOn}
        onChange={({ currentTarget: { checked } }) =>
          onAnswer(name, kind === 'checkbox' ? checked : checked ? exportValue : '')
        }
      />
    );
  }

  Object.assign(attributes.style, textStyle(frame, widget, place.height, shown));
  if (type !== 'choice' || widget.editable) return <TextInput control={control} attributes={attributes} />;
  return <ChoiceList control={control} attributes={attributes} />;
});

function ChoiceList({ control, attributes }: { control: ControlProps; attributes: ControlAttributes }) {
  const { widget, value, onAnswer } = control;
  const { name, options, multiSelect, combo } = widget;
  const chosen = typeof value === 'object' ? [...value] : String(value || '');
  const isListed = (text: string) => options.some(option => option.value === text);
  return (
    <select
      {...attributes}
      multiple={multiSelect}
      size={combo ? undefined : Math.max(options.length, 2)}
      value={multiSelect ? [chosen].flat() : [chosen].flat()[0]}
      onChange={({ currentTarget }) => {
        const values = Array.from(currentTarget.selectedOptions, option => option.value);
        onAnswer(name, multiSelect ? values : (values[0] ?? ''));
      }}
    >
      {!multiSelect && !isListed('') && <option value="" />}
      {typeof chosen === 'string' && chosen && !isListed(chosen) && <option value={chosen}>{chosen}</option>}
      {options.map(({ value, label }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change, and a value may stand twice
        <option key={index} value={value}>
          {label}
        </option>
      ))}
    </select>
  );
}
