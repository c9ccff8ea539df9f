import { deleteEntries, dictAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import type { InputFormat } from './fieldFormats';
import { formatScripts } from './formatScripts';

/** In place of the format that the field has. Its sums and what else its triggers do stay. */
export function writeInputFormat(out: PDFDocument, field: PDFDict, format: InputFormat) {
  // Fields may share their triggers.
  const triggers = dictAt(field, 'AA')?.clone(out.context) ?? out.context.obj({});
  deleteEntries(triggers, 'K', 'F', 'V');
  const { keystroke, format: show, validate } = formatScripts(format);
  for (const [key, script] of Object.entries({ K: keystroke, F: show, V: validate }))
    if (script) setEntry(triggers, key, { S: 'JavaScript', JS: hexText(script) });
  setEntry(field, 'AA', triggers);
}
