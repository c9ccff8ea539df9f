import { type CollectedForm, collectCsv, collectXml } from '../../../../core/forms/data/collectedForms';
import { readFormValues } from '../../../../core/forms/data/readFormValues';
import { readEncryption } from '../../../../core/pdf/encryption/encryptionInfo';

export type Reading = 'read' | 'protected' | 'unreadable';

type TableFormat = 'csv' | 'xml';

/** Takes one form after the other, then gives the answers of all. */
export function createAnswerCollector() {
  const forms: CollectedForm[] = [];
  return {
    async read(file: string, bytes: Uint8Array, format: TableFormat): Promise<Reading> {
      try {
        // Spreadsheets that part cells at semicolons take "1250.5" for a text, and leave it out of their sums.
        forms.push({ file, values: await readFormValues(bytes, format === 'csv' ? ',' : '.') });
        return 'read';
      } catch {
        return (await readEncryption(bytes).catch(() => undefined)) ? 'protected' : 'unreadable';
      }
    },
    /** `fileColumn` is the heading above the names of the files. */
    write: async (format: TableFormat, fileColumn: string) =>
      new TextEncoder().encode(format === 'csv' ? collectCsv(forms, fileColumn) : collectXml(forms)),
  };
}

export type AnswerCollector = ReturnType<typeof createAnswerCollector>;
