import { type CollectedForm, collectCsv, collectXml } from '../../../../core/forms/data/collectedForms';
import { valuesIn } from '../../../../core/forms/data/readFormValues';
import { readForm } from '../../../../core/forms/file/readForm';
import { readEncryption } from '../../../../core/pdf/encryption/encryptionInfo';
import { openPdf } from '../../../../core/pdf/openPdf';
import { fieldsMarked } from '../../../../core/redaction/fieldsUnder';

export type Reading = 'read' | 'protected' | 'unreadable';

type TableFormat = 'csv' | 'xml';

/** Takes one form after the other, then gives the answers of all. What is marked for redaction is not among them. */
export function createAnswerCollector() {
  const forms: CollectedForm[] = [];
  let redactedCount = 0;
  return {
    /** `marked` names fields that the user has marked, in a file that he has open. */
    async read(file: string, bytes: Uint8Array, format: TableFormat, marked: readonly string[]): Promise<Reading> {
      try {
        const doc = await openPdf(bytes);
        const form = await readForm(doc);
        const left = new Set([...marked, ...fieldsMarked(doc, form)]);
        // Spreadsheets that part cells at semicolons take "1250.5" for a text, and leave it out of their sums.
        const all = Object.entries(valuesIn(form, format === 'csv' ? ',' : '.'));
        const leaving = all.filter(([name]) => !left.has(name));
        redactedCount += all.length - leaving.length;
        forms.push({ file, values: Object.fromEntries(leaving) });
        return 'read';
      } catch {
        return (await readEncryption(bytes).catch(() => undefined)) ? 'protected' : 'unreadable';
      }
    },
    /** How many answers were left out. */
    redacted: async () => redactedCount,
    /** `fileColumn` is the heading above the names of the files. */
    write: async (format: TableFormat, fileColumn: string) =>
      new TextEncoder().encode(format === 'csv' ? collectCsv(forms, fileColumn) : collectXml(forms)),
  };
}

export type AnswerCollector = ReturnType<typeof createAnswerCollector>;
