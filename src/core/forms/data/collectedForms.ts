// The answers of many forms, as one file.
import { escapeXml } from '../../../shared/xml';
import { answerAt, type FormValues } from '../formValue';
import { readableAnswer } from './answerText';
import { writeCsv } from './csv';

export interface CollectedForm {
  /** The name of its file. */
  file: string;
  values: FormValues;
}

/** Of all forms, in the order in which they first appear. */
export const fieldNames = (forms: readonly CollectedForm[]) => [
  ...new Set(forms.flatMap(({ values }) => Object.keys(values))),
];

/** A row for each form, and a column for each field of any of them; `fileColumn` is the heading of the first. */
export function collectCsv(forms: readonly CollectedForm[], fileColumn: string): string {
  const names = fieldNames(forms);
  const cells = ({ file, values }: CollectedForm) => [
    file,
    ...names.map(name => readableAnswer(answerAt(values, name) ?? '')),
  ];
  return writeCsv([[fileColumn, ...names], ...forms.map(cells)]);
}

export function collectXml(forms: readonly CollectedForm[]): string {
  const fields = (values: FormValues) =>
    Object.entries(values).flatMap(([name, value]) => {
      const start = `    <champ nom="${escapeXml(name)}">`;
      if (!Array.isArray(value)) return [`${start}${escapeXml(readableAnswer(value))}</champ>`];
      return [start, ...value.map(text => `      <valeur>${escapeXml(text)}</valeur>`), '    </champ>'];
    });
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<formulaires>',
    ...forms.flatMap(({ file, values }) => [
      `  <formulaire fichier="${escapeXml(file)}">`,
      ...fields(values),
      '  </formulaire>',
    ]),
    '</formulaires>',
    '',
  ].join('\n');
}
