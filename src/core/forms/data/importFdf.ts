import { readFile } from '../../pdf/file/readFile';
import { asList, asName, dictAt, dictOf, dictsAt, objectAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { longText } from '../../pdf/streamBytes';
import type { FormValue, FormValues } from '../formValue';
import { joinNames } from './answerText';

/** Of a file in which nothing can be read, nothing. */
export async function importFdf(bytes: Uint8Array): Promise<FormValues> {
  const file = await readFile(bytes).catch(() => undefined);
  file?.unlock(undefined);
  const answers = new Map<string, FormValue>();
  const seen = new Set<PDFDict>();

  function read(field: PDFDict, above: string) {
    // In damaged files they may form a ring.
    if (seen.has(field)) return;
    seen.add(field);
    const name = joinNames(above, textAt(field, 'T') ?? asName(objectAt(field, 'T')));
    for (const kid of dictsAt(field, 'Kids')) read(kid, name);
    const value = objectAt(field, 'V');
    const textOf = (object: typeof value) => asName(object) ?? longText(object)?.replace(/\r\n?/g, '\n');
    const answer = asList(value)?.flatMap(item => textOf(item) ?? []) ?? textOf(value);
    if (name && answer !== undefined) answers.set(name, answer);
  }
  for (const [, object] of file?.context.enumerateIndirectObjects() ?? []) {
    for (const field of dictsAt(dictAt(dictOf(object), 'FDF'), 'Fields')) read(field, '');
  }
  return Object.fromEntries(answers);
}
