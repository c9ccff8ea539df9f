import { withPresentSums } from '../../../../core/forms/calculation/withPresentSums';
import { type CollectedForm, collectCsv, collectXml } from '../../../../core/forms/data/collectedForms';
import { valuesIn } from '../../../../core/forms/data/readFormValues';
import { readForm } from '../../../../core/forms/file/readForm';
import { readEncryption } from '../../../../core/pdf/encryption/encryptionInfo';
import { openPdf } from '../../../../core/pdf/openPdf';
import { fieldsMarked } from '../../../../core/redaction/fieldsUnder';

export type Reading = 'read' | 'fieldless' | 'protected' | 'unreadable';

type TableFormat = 'csv' | 'xml';

/** Takes one form after the other, then gives the answers of all. What is marked for redaction is not among them. */
export function createAnswerCollector() {
  const forms: CollectedForm[] = [];
  let redactedCount = 0;
  const recalculated: string[] = [];
  return {
    /** `marked` names fields that the user has marked, in a file that he has open. */
    async read(file: string, bytes: Uint8Array, format: TableFormat, marked: readonly string[]): Promise<Reading> {
      try {
        const doc = await openPdf(bytes);
        const { form, isOutdated } = withPresentSums(await readForm(doc));
        if (isOutdated) recalculated.push(file);
        const left = new Set([...marked, ...fieldsMarked(doc, form)]);
        // Spreadsheets that part cells at semicolons take "1250.5" for a text, and leave it out of their sums.
        const all = Object.entries(valuesIn(form, format === 'csv' ? ',' : '.'));
        const leaving = all.filter(([name]) => !left.has(name));
        redactedCount += all.length - leaving.length;
        forms.push({ file, values: Object.fromEntries(leaving) });
        // Its row stays: somebody has sent it.
        return form.fields.size ? 'read' : 'fieldless';
      } catch {
        return (await readEncryption(bytes).catch(() => undefined)) ? 'protected' : 'unreadable';
      }
    },
    /** How many answers were left out. */
    redacted: async () => redactedCount,
    /** The files whose sums were not those of their answers. */
    recalculated: async () => recalculated,
    /** `fileColumn` is the heading above the names of the files. */
    write: async (format: TableFormat, fileColumn: string) =>
      new TextEncoder().encode(format === 'csv' ? collectCsv(forms, fileColumn) : collectXml(forms)),
  };
}

export type AnswerCollector = ReturnType<typeof createAnswerCollector>;
