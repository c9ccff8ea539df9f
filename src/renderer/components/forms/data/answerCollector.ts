import { type CollectedForm, collectCsv, collectXml } from '../../../../core/forms/data/collectedForms';
import { readFormValues } from '../../../../core/forms/data/readFormValues';
import { readEncryption } from '../../../../core/protection/encryptionInfo';

export type Reading = 'read' | 'protected' | 'unreadable';

/** Takes one form after the other, then gives the answers of all. */
export function createAnswerCollector() {
  const forms: CollectedForm[] = [];
  return {
    async read(file: string, bytes: Uint8Array): Promise<Reading> {
      try {
        forms.push({ file, values: await readFormValues(bytes) });
        return 'read';
      } catch {
        return (await readEncryption(bytes).catch(() => undefined)) ? 'protected' : 'unreadable';
      }
    },
    /** `fileColumn` is the heading above the names of the files. */
    write: async (format: 'csv' | 'xml', fileColumn: string) =>
      new TextEncoder().encode(format === 'csv' ? collectCsv(forms, fileColumn) : collectXml(forms)),
  };
}

export type AnswerCollector = ReturnType<typeof createAnswerCollector>;
