import type { DefaultAppearance } from '../comments/file/defaultAppearance';
import type { Rect } from '../geometry/geometry';
import type { FontHeights } from './answers/fontHeights';
import type { FormCalculations } from './calculation/fieldCalculation';
import { type FormField, idOfWidget } from './fields/formField';
import type { InputFormat } from './formats/fieldFormats';
import { type DataKind, type FormValue, isEmptyAnswer } from './formValue';

export interface FieldOption {
  value: string;
  label: string;
  /** What stands for it outside of the form, where two boxes that differ have one word. */
  word?: string;
}

/** What a file says of a field. */
export interface FieldFacts {
  /** The full one. */
  name: string;
  type: 'text' | 'choice' | 'checkbox' | 'radio' | 'button' | 'signature';
  /** Absent for buttons and signatures, which have no answer. */
  kind?: DataKind;
  /** Of a list, export values. That of a password is never read. */
  value: FormValue;
  defaultValue: FormValue;
  /** Of a list, or of boxes: each has its answer, and the name of its state as label. */
  options: readonly FieldOption[];
  multiline: boolean;
  multiSelect: boolean;
  readOnly: boolean;
  required: boolean;
  password: boolean;
  comb: boolean;
  /** A list that opens. */
  combo: boolean;
  /** In which another answer can be typed. */
  editable: boolean;
  /** 0 for no limit. */
  maxLen: number;
  tooltip: string;
  align: 'left' | 'center' | 'right';
  /** Of a signature field: somebody has signed in it. */
  signed?: true;
  inputFormat?: InputFormat;
  /** It has scripts that are no format of ours. */
  customScripts: boolean;
}

/** An answer as others know it. */
export const answerForOthers = (field: Partial<FieldFacts> | undefined, answer: FormValue): FormValue =>
  field?.options?.find(({ value, word }) => word !== undefined && value === answer)?.word ?? answer;

/** How the text of a field is written. The size is absent or 0 where readers choose it. */
export interface FieldStyle extends DefaultAppearance {
  /** Its text keeps twice as far from its edge, in points. */
  border: number;
  heights: FontHeights;
  /** From space to "~", as parts of the text size; 0 for letters that the font lacks. Standard fonts don't tell. */
  widths?: readonly number[];
}

/** A place where a file shows one of its form fields. */
export interface FormWidget extends FieldFacts {
  /** Its `objectId`. */
  id: string;
  rect: Rect;
  /** The flags of its annotation. */
  flags: number;
  /** The answer of its field while this box is on. */
  exportValue: string;
  style: FieldStyle;
  /** Anticlockwise, in degrees: how what it shows is turned on its page. */
  turn: number;
  /** The widget has an answer, or a button its caption, but the file brings no picture of it. */
  isUndrawn?: true;
  /** The picture of its page shows something else than other readers, and than a save will show. */
  isMisdrawn?: true;
  /** What the user has made of it, or the new field that it stands for. */
  record?: FormField;
}

/** Whether no file has the widget yet. */
export const isNew = ({ record }: Pick<FormWidget, 'record'>) => record !== undefined && record.origin === undefined;

/** The id that its field has once it is changed. */
export const fieldIdOf = ({ id, record }: Pick<FormWidget, 'id' | 'record'>) => record?.id ?? idOfWidget(id);

/** The form of an opened file. */
export interface FileForm {
  /** By name. Fields of one name have one answer. */
  fields: ReadonlyMap<string, FieldFacts>;
  /** By page, from 0, in the order in which one passes from one to the next. */
  widgets: ReadonlyMap<number, readonly FormWidget[]>;
  calculations: FormCalculations;
}

const [HIDDEN, NO_VIEW] = [2, 32];

/** A reader neither shows nor prints it. */
export const isHiddenInFile = ({ flags }: Pick<FormWidget, 'flags'>) => (flags & HIDDEN) !== 0;

/** A reader shows nothing of it on the screen. */
export const isUnseen = ({ flags, rect: [x1, y1, x2, y2] }: Pick<FormWidget, 'flags' | 'rect'>) =>
  (flags & (HIDDEN | NO_VIEW)) !== 0 || x1 === x2 || y1 === y2;

/** The picture of its page shows an answer, unless the file hides the field. */
export const bringsAnswer = ({
  value,
  isUndrawn,
  isMisdrawn,
}: Pick<FormWidget, 'value' | 'isUndrawn' | 'isMisdrawn'>) => isMisdrawn || (!isUndrawn && !isEmptyAnswer(value));

/** `shown` are the fields that a button has shown or hidden, whatever their file says. */
export const isShown = (widget: FormWidget, shown: ReadonlyMap<string, boolean>) =>
  shown.get(widget.name) ?? !isUnseen(widget);

type Named = Pick<FieldFacts, 'name' | 'tooltip'>;

/** By the words that the form has for its users, else by the part of "form[0].page[0].town[0]" that says something. */
export function nameShown({ name, tooltip }: Named): string {
  const [, part, index] = /([^.]+)\[(\d+)\]$/.exec(name) ?? [];
  return tooltip || (part ? part + (Number(index) ? ` ${Number(index) + 1}` : '') : name);
}

const MOST_NAMED = 5;

/** For a sentence. */
export const namesShown = (fields: readonly Named[]) =>
  fields.slice(0, MOST_NAMED).map(nameShown).join(', ') + (fields.length > MOST_NAMED ? '…' : '');
