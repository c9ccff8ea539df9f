import { nameShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import type { ControlParts } from './Control';

export function TickBox({ frame, widget, printedName, value, isPictured, onAnswer, attributes }: ControlParts) {
  const { name, type, kind, exportValue } = widget;
  // Boxes of one name that differ are one question: each answers with its own value.
  const isAlone = kind === 'checkbox';
  return (
    <input
      {...attributes}
      className={classes(attributes.className, isPictured && 'pictured')}
      aria-label={
        isAlone
          ? attributes['aria-label']
          : t('{name} : {value}', { name: nameShown(widget), value: printedName || exportValue })
      }
      aria-description={isAlone ? printedName : undefined}
      type={type}
      name={type === 'radio' ? `${frame.page.id} ${name}` : undefined}
      checked={isAlone ? value === true : value === exportValue}
      onChange={({ currentTarget: { checked } }) => onAnswer(name, isAlone ? checked : checked ? exportValue : '')}
    />
  );
}
