import type { BinaryId } from '../../document/binaries';
import type { Rgb } from '../../geometry/color';
import type { Rect } from '../../geometry/geometry';
import type { FormAction } from '../actions/formAction';
import type { ChosenCalculation } from '../calculation/fieldCalculation';
import type { FieldKind } from '../fieldKinds';
import type { InputFormat, NumberFormat } from '../formats/fieldFormats';

/** What the user has made of a place on a page where something is filled in. Lists and flags that are empty are absent. */
export interface FieldFeatures {
  kind: FieldKind;
  /** The full one. Fields of one name have one answer; radio buttons of one name exclude each other. */
  name: string;
  rect: Rect;
  /** Anticlockwise, in degrees: it stands upright on a page that is shown turned. */
  turn?: 90 | 180 | 270;

  tooltip?: string;
  required?: boolean;
  readOnly?: boolean;
  /** "visible" when absent. */
  visibility?: Visibility;
  appearance?: FieldAppearance;
  /** In points; absent where readers choose it. */
  fontSize?: number;
  /** Of all but buttons and radio buttons, at most one for each trigger. */
  actions?: readonly TriggerAction[];

  /** What a reset brings back, and a new field begins with. Of a list what it shows, of a check box "checked". */
  defaultValue?: string;

  align?: 'left' | 'center' | 'right';
  multiline?: boolean;
  password?: boolean;
  maxLength?: number;
  /** One letter in each cell, as many as `maxLength`. */
  comb?: boolean;
  doNotScroll?: boolean;
  richText?: boolean;
  /** Null takes away the one that the file has. */
  inputFormat?: InputFormat | null;
  calculation?: ChosenCalculation | null;
  /** Of what is calculated. */
  format?: NumberFormat | null;

  /** What a list shows. */
  options?: readonly string[];
  /** What it answers, where that differs: as many. */
  optionValues?: readonly string[];
  multiSelect?: boolean;
  editable?: boolean;

  /** What a box or a radio button answers. */
  exportValue?: string;
  checkStyle?: CheckStyle;

  /** Of a button. */
  label?: string;
  icon?: BinaryId;
  action?: FormAction;

  /** What a signature locks. Null takes away what the file says. */
  lock?: FieldLock | null;
}

/** A field that was made here, or one of the file that the user has changed. */
export interface FormField extends FieldFeatures {
  /** Unique on its page. That of a file's field is always the same one: `idOfWidget`. */
  id: string;
  /** The `objectId` of the file's widget that it stands for. */
  origin?: string;
  /** What the file says of it: only what differs from that is written. */
  read?: FieldFeatures;
  /** The widget of `origin` goes, and nothing takes its place. */
  deleted?: boolean;
  /** The field is on several pages, and has one answer. */
  sameAs?: boolean;
}

export type Visibility = 'visible' | 'noPrint' | 'printOnly' | 'hidden';
export type CheckStyle = 'check' | 'cross' | 'circle' | 'star' | 'diamond' | 'square';
export type FieldTrigger = 'click' | 'enter' | 'exit' | 'focus' | 'blur';

export interface TriggerAction {
  trigger: FieldTrigger;
  action: FormAction;
}

/** All that is absent is as usual: a thin grey border, black Helvetica, no background. */
export interface FieldAppearance {
  /** Null for none. */
  border?: Rgb | null;
  borderWidth?: number;
  borderStyle?: 'solid' | 'dashed' | 'beveled' | 'inset' | 'underline';
  background?: Rgb | null;
  textColor?: Rgb;
  font?: 'Helvetica' | 'Times' | 'Courier';
}

export const USUAL_BORDER: Rgb = [0.45, 0.45, 0.45];

export interface FieldLock {
  action: 'All' | 'Include' | 'Exclude';
  fields: readonly string[];
}

export const newFieldId = () => `opdf-field-${crypto.randomUUID()}`;
export const idOfWidget = (widgetId: string) => `w:${widgetId}`;

/** Radio buttons of one name differ by what they answer. */
export const labelOf = ({ kind, name, exportValue }: FieldFeatures) =>
  kind === 'radio' ? `${name} = ${exportValue}` : name;
