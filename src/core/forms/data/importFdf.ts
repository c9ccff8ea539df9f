import { readFile } from '../../pdf/file/readFile';
import { asList, asName, dictAt, dictOf, dictsAt, objectAt, textAt } from '../../pdf/objects';
import { PDFDict } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import type { FormValue, FormValues } from '../formValue';
import { answeredName, joinNames } from './answerText';

/** Of a file in which nothing can be read, nothing. */
export async function importFdf(bytes: Uint8Array): Promise<FormValues> {
  const file = await readFile(bytes).catch(() => undefined);
  file?.unlock(undefined);
  const answers = new Map<string, FormValue>();
  /** With the names above them. In damaged files they may form a ring, or a line of thousands. */
  const found = new Map<PDFDict, string>();
  const add = (fields: ReturnType<typeof dictsAt>, above: string) => {
    for (const field of fields) if (field instanceof PDFDict && !found.has(field)) found.set(field, above);
  };
  for (const [, object] of file?.context.enumerateIndirectObjects() ?? [])
    add(dictsAt(dictAt(dictOf(object), 'FDF'), 'Fields'), '');
  for (const [field, above] of found) {
    const name = joinNames(above, textAt(field, 'T') ?? asName(objectAt(field, 'T')));
    add(dictsAt(field, 'Kids'), name);
    const value = objectAt(field, 'V');
    const textOf = (object: typeof value) => asName(object) ?? longText(object)?.replace(/\r\n?/g, '\n');
    const answer = asList(value)?.flatMap(item => textOf(item) ?? []) ?? textOf(value);
    if (name && answer !== undefined) answers.set(answeredName(name), answer);
  }
  return Object.fromEntries(answers);
}
