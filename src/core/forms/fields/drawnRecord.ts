import { compact } from '../../../shared/compact';
import type { FormWidget } from '../formWidget';
import { UNSEEN } from './changedFeatures';
import type { FieldFeatures, FormField } from './formField';

const known = new WeakMap<FormWidget, { record: FormField; text: string }>();

/** To write an answer, they count. */
const KEPT: readonly (keyof FieldFeatures)[] = ['multiSelect', 'editable'];
/** The widget knows what follows from them. */
const FORMATS: readonly (keyof FieldFeatures)[] = ['inputFormat', 'format'];

function seenOf(features: FieldFeatures): FieldFeatures {
  const seen = Object.entries(features).filter(([name]) => {
    const feature = name as keyof FieldFeatures;
    return KEPT.includes(feature) || !(UNSEEN.has(feature) || FORMATS.includes(feature));
  });
  return Object.fromEntries(seen) as unknown as FieldFeatures;
}

/**
 * What a picture of a widget needs of its record, and as a text: another one only when the widget looks different. Nothing
 * for one that looks as its file says.
 */
export function drawnRecord(widget: FormWidget): { record: FormField; text: string } | undefined {
  const { record, id, isMisdrawn, inputFormat } = widget;
  if (!record || (record.origin && !isMisdrawn)) return undefined;
  const before = known.get(widget);
  if (before) return before;
  const { read } = record;
  const drawn = compact<FormField>({
    ...(seenOf(record) as FormField),
    // A new one must not join those that are in its file.
    name: read?.name ?? id,
    inputFormat: inputFormat ?? (read?.inputFormat ? null : undefined),
    read: read && compact({ ...seenOf(read), name: read.name, inputFormat: read.inputFormat }),
  });
  const found = { record: drawn, text: JSON.stringify(drawn) };
  known.set(widget, found);
  return found;
}
