// The scripts of fields are recognised, and never run.
import { asStream, asText, dictAt, objectAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streamBytes';
import { latin1 } from '../../pdf/strings';
import { hexText } from '../../pdf/textString';

/** When one runs: after a key, to show the value, to check it, and to calculate it. */
export type ScriptTrigger = 'K' | 'F' | 'V' | 'C';

export function scriptText(script: PDFObject | undefined): string {
  const stream = asStream(script);
  return asText(script) ?? latin1((stream && readableBytes(stream)) ?? new Uint8Array());
}

export const actionScript = (field: PDFDict, trigger: ScriptTrigger) =>
  scriptText(objectAt(dictAt(dictAt(field, 'AA'), trigger), 'JS'));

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
