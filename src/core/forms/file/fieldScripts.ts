// The scripts of fields are recognised, and never run.
import { dictAt, objectAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { hexText } from '../../pdf/textString';

/** When one runs: after a key, to show the value, to check it, and to calculate it. */
export type ScriptTrigger = 'K' | 'F' | 'V' | 'C';

export const actionScript = (field: PDFDict, trigger: ScriptTrigger) =>
  longText(objectAt(dictAt(dictAt(field, 'AA'), trigger), 'JS')) ?? '';

/** In place of those that the field has there; what is undefined goes. */
export function writeScripts(
  { context }: PDFDocument,
  field: PDFDict,
  scripts: Partial<Record<ScriptTrigger, string | undefined>>,
) {
  // Fields may share their triggers.
  const triggers = dictAt(field, 'AA')?.clone(context) ?? context.obj({});
  for (const [trigger, script] of Object.entries(scripts))
    setEntry(triggers, trigger, script && { S: 'JavaScript', JS: hexText(script) });
  setEntry(field, 'AA', triggers);
}
