import { type CSSProperties, memo } from 'react';
import type { FormValue } from '../../../../core/forms/formValue';
import { type FormWidget, nameShown } from '../../../../core/forms/formWidget';
import type { Size } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import { classes } from '../../kit/classes';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { ChoiceList } from './ChoiceList';
import { controlPlace } from './controlStyle';
import { TextInput } from './TextInput';
import { TickBox } from './TickBox';

interface ControlProps {
  frame: PageFrame;
  widget: FormWidget;
  /** What the page prints beside it, where it has no words of its own. */
  printedName?: string | undefined;
  /** The colour of its text, if it is none of the usual. */
  ink?: string | undefined;
  /** Where it takes the pointer, if not everywhere. */
  reach?: string | undefined;
  /** Among the fields of its page. */
  at: number;
  value: FormValue;
  /** What is being typed, or was refused: another one has the control drawn again. */
  typed?: string | undefined;
  refusal?: string | undefined;
  isCalculated: boolean;
  /** Why it can't be filled in. */
  locked: string | null;
  /** The answer is seen on the page below. */
  isPictured: boolean;
  /** How the page will show it with another answer, once that is drawn. */
  pictureOf(widget: FormWidget, answer: FormValue): AnnotationPicture | null | undefined;
  isHighlighted: boolean;
  onAnswer(name: string, value: FormValue): void;
}

/** What a control is made from, and what any of them has. */
export interface ControlParts extends ControlProps {
  attributes: {
    className: string | undefined;
    style: CSSProperties & Size;
    disabled: boolean;
    title: string;
    required: boolean;
    'data-at': number;
    'aria-label': string | undefined;
    'aria-description': string | undefined;
    'aria-invalid': boolean;
  };
}

export const refusalId = (pageId: string, at: number) => `refusal-${pageId}-${at}`;

function hoverText({ widget, isCalculated, locked }: ControlProps): string {
  const { tooltip, required } = widget;
  const name = nameShown(widget);
  if (isCalculated) return t('{name} (calculé automatiquement)', { name });
  return locked || tooltip || (required ? t('{name} (obligatoire)', { name }) : name);
}

/** The box in which a field is filled in. It is drawn again only when something of its own changes. */
export const Control = memo((control: ControlProps) => {
  const { frame, widget, printedName, ink, reach, at, refusal, isCalculated, locked, isHighlighted } = control;
  const { type, required, readOnly, editable } = widget;
  const [label, title] = [nameShown(widget), hoverText(control)];
  const attributes: ControlParts['attributes'] = {
    className: classes('field-control', isHighlighted && 'highlighted', required && 'required', reach && 'shared'),
    style: { ...controlPlace(frame, widget), ...(ink && { '--ink': ink }), ...(reach && { '--reach': reach }) },
    disabled: locked !== null || readOnly || isCalculated,
    title,
    required,
    'data-at': at,
    // Without a label, the title is one.
    'aria-label': label === title ? undefined : label,
    'aria-description': printedName,
    // Else an empty box that must be ticked is said to be wrong before anyone has been there.
    'aria-invalid': refusal !== undefined,
    ...(refusal !== undefined && { 'aria-describedby': refusalId(frame.page.id, at) }),
  };
  const parts = { ...control, attributes };
  // The group of radio buttons is that of the form element.
  if (type === 'radio') return <TickBox {...parts} />;
  const Kind = type === 'checkbox' ? TickBox : type === 'choice' && !editable ? ChoiceList : TextInput;
  return (
    // With each letter, the browser's own filling in reads all fields of a form, or all that have none.
    <form className="field-alone" noValidate onSubmit={event => event.preventDefault()}>
      <Kind {...parts} />
    </form>
  );
});
