import { normalizeRect, type Rect } from '../../core/document/geometry';
import { type InputFormat, parseFormatScripts } from '../../core/forms/fieldFormats';
import { oncePerPage } from './engine';

type FieldValue = string | readonly string[];

/** A place where a file shows one of its form fields. */
export interface FileWidget {
  /** Its `objectId`. */
  id: string;
  /** The full name of its field. */
  name: string;
  type: 'text' | 'choice' | 'checkbox' | 'radio' | 'button' | 'signature';
  rect: Rect;
  value: FieldValue;
  /** The value of a check box or radio button that is on. */
  exportValue: string;
  options: { value: string; label: string }[];
  multiline: boolean;
  multiSelect: boolean;
  readOnly: boolean;
  required: boolean;
  password: boolean;
  comb: boolean;
  combo: boolean;
  /** 0 for no limit. */
  maxLen: number;
  tooltip: string;
  align: 'left' | 'center' | 'right';
  defaultValue: FieldValue;
  /** Those of the annotation. */
  flags: number;
  inputFormat?: InputFormat;
  /** It has scripts that are no format of ours. */
  customScripts: boolean;
}

/** By trigger. */
type Scripts = ReadonlyMap<string, readonly string[]> | null | undefined;

/** What the engine tells of an annotation. */
interface EngineWidget
  extends Partial<Pick<FileWidget, 'multiSelect' | 'readOnly' | 'required' | 'password' | 'comb' | 'combo'>> {
  id: string;
  subtype?: string;
  rect: Rect;
  annotationFlags?: number;
  fieldName?: string;
  fieldType?: string;
  fieldValue?: FieldValue | null;
  defaultFieldValue?: FieldValue | null;
  checkBox?: boolean;
  radioButton?: boolean;
  exportValue?: string;
  buttonValue?: string | null;
  options?: { exportValue: string; displayValue: string }[];
  multiLine?: boolean;
  maxLen?: number;
  alternativeText?: string;
  textAlignment?: number | null;
  actions?: Scripts;
}

const PRINT_FLAG = 4;

export function widgetFormat(actions: Scripts): Pick<FileWidget, 'inputFormat' | 'customScripts'> {
  const script = (trigger: string) => actions?.get(trigger)?.join('\n') ?? '';
  const scripts = [script('Keystroke'), script('Format'), script('Validate')] as const;
  const inputFormat = parseFormatScripts(...scripts) ?? undefined;
  return { inputFormat, customScripts: !inputFormat && scripts.some(Boolean) };
}

function widgetType({ fieldType, checkBox, radioButton }: EngineWidget): FileWidget['type'] {
  if (fieldType === 'Btn') return checkBox ? 'checkbox' : radioButton ? 'radio' : 'button';
  return fieldType === 'Sig' ? 'signature' : fieldType === 'Ch' ? 'choice' : 'text';
}

const describe = (widget: EngineWidget, name: string): FileWidget => ({
  id: widget.id,
  name,
  type: widgetType(widget),
  rect: normalizeRect(...widget.rect),
  value: widget.fieldValue ?? '',
  exportValue: widget.exportValue || widget.buttonValue || 'Yes',
  options: widget.options?.map(({ exportValue, displayValue }) => ({ value: exportValue, label: displayValue })) ?? [],
  multiline: !!widget.multiLine,
  multiSelect: !!widget.multiSelect,
  readOnly: !!widget.readOnly,
  required: !!widget.required,
  password: !!widget.password,
  comb: !!widget.comb,
  combo: !!widget.combo,
  maxLen: widget.maxLen ?? 0,
  tooltip: widget.alternativeText ?? '',
  align: widget.textAlignment === 1 ? 'center' : widget.textAlignment === 2 ? 'right' : 'left',
  defaultValue: widget.defaultFieldValue ?? '',
  flags: widget.annotationFlags ?? PRINT_FLAG,
  ...widgetFormat(widget.actions),
});

/**
 * Those that have a name. The engine still draws them all: with the layer of forms, this is where those that it draws
 * are hidden, and `drawPage` must then wait for it.
 */
export const formWidgets = oncePerPage(async page =>
  ((await page.getAnnotations()) as EngineWidget[]).flatMap(widget =>
    widget.subtype === 'Widget' && widget.fieldName ? describe(widget, widget.fieldName) : [],
  ),
);
