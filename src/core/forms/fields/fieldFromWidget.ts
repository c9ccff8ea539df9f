import { compact, unlessEmpty } from '../../../shared/compact';
import { fieldKindOf, isBoxKind } from '../fieldKinds';
import { isEmptyAnswer } from '../formValue';
import type { FieldFacts, FormWidget } from '../formWidget';
import { type FieldFeatures, type FormField, idOfWidget } from './formField';
import { visibilityOf } from './visibility';

function defaultOf({ type, defaultValue, options }: FieldFacts): string | undefined {
  if (type === 'checkbox') return isEmptyAnswer(defaultValue) ? undefined : 'checked';
  const [first] = [defaultValue].flat();
  const text = typeof first === 'string' ? first : '';
  return (type === 'choice' && options.find(({ value }) => value === text)?.label) || text || undefined;
}

function optionsOf({ type, options }: FieldFacts): Pick<FieldFeatures, 'options' | 'optionValues'> {
  if (type !== 'choice') return {};
  const areAlike = options.every(({ value, label }) => !label || value === label);
  return {
    options: unlessEmpty(options.map(({ value, label }) => label || value)),
    optionValues: areAlike ? undefined : options.map(({ value }) => value),
  };
}

/** What can be changed of a field of the file. What `FormWidget` doesn't tell is read once its properties open. */
export function fieldFromWidget(widget: FormWidget): FormField {
  const { type, align, maxLen, turn } = widget;
  const visibility = visibilityOf(widget.flags);
  const read: FieldFeatures = compact({
    kind: fieldKindOf(widget),
    name: widget.name,
    rect: widget.rect,
    turn: (turn || undefined) as FieldFeatures['turn'],
    tooltip: widget.tooltip || undefined,
    required: widget.required || undefined,
    readOnly: widget.readOnly || undefined,
    visibility: visibility === 'visible' ? undefined : visibility,
    fontSize: widget.style.size || undefined,
    defaultValue: defaultOf(widget),
    align: align === 'left' ? undefined : align,
    multiline: widget.multiline || undefined,
    password: widget.password || undefined,
    maxLength: maxLen || undefined,
    comb: widget.comb || undefined,
    inputFormat: widget.inputFormat,
    ...optionsOf(widget),
    multiSelect: widget.multiSelect || undefined,
    editable: widget.editable || undefined,
    exportValue: isBoxKind(type) ? widget.exportValue : undefined,
  });
  return { ...read, id: idOfWidget(widget.id), origin: widget.id, read };
}

/** A widget gives the same field again, as long as nothing has changed of it. */
const known = new WeakMap<FormWidget, FormField>();
function knownField(widget: FormWidget) {
  const field = known.get(widget) ?? fieldFromWidget(widget);
  known.set(widget, field);
  return field;
}

/** The fields of a page that can be changed, in their order. The buttons of files can't. */
export const pageFields = (widgets: readonly FormWidget[]): FormField[] =>
  widgets.flatMap(widget => widget.record ?? (widget.type === 'button' ? [] : knownField(widget)));
