import { isRecord } from '../../../shared/json';
import { decodeText, decodeXml } from '../../document/readText';
import { t } from '../../i18n';
import { latin1 } from '../../pdf/strings';
import type { FormValue, FormValues } from '../formValue';
import { importCsv } from './csv';
import { importXml } from './fieldsXml';
import { FORM_DATA_FILTERS, type FormDataFormat } from './formDataFormats';
import { importHtml } from './htmlTable';
import { importFdf } from './importFdf';
import { importXfdf } from './xfdf';

interface ImportedAnswers {
  /** By the names of their fields, as the file has them: `fitAnswers` makes them those of a form. */
  values: FormValues;
  /** How many other forms a table has answers of. */
  skipped: number;
}

export async function importFormData(bytes: Uint8Array, name: string): Promise<ImportedAnswers> {
  const format = formatOf(name, bytes);
  const isTable = format === 'csv' || format === 'txt';
  return isTable ? importCsv(decodeText(bytes) ?? '') : { values: await importOne(bytes, format), skipped: 0 };
}

function importOne(bytes: Uint8Array, format: FormDataFormat): FormValues | Promise<FormValues> {
  if (format === 'fdf') return importFdf(bytes);
  if (format === 'xfdf') return importXfdf(decodeXml(bytes));
  if (format === 'xml') return importXml(decodeXml(bytes));
  const text = decodeText(bytes) ?? '';
  return format === 'html' ? importHtml(text) : importJson(text);
}

/** Two formats share the extension "xml". */
export function formatOf(name: string, bytes: Uint8Array): FormDataFormat {
  const extension = /\.([a-z]+)$/.exec(name.toLowerCase())?.[1] ?? '';
  const known = FORM_DATA_FILTERS.find(({ extensions }) => extensions.includes(extension));
  if (known && extension !== 'xml') return known.extensions[0];
  if (latin1(bytes.subarray(0, 4)) === '%FDF') return 'fdf';
  const head = (decodeText(bytes.subarray(0, 400)) ?? '').trimStart();
  if (/^<!doctype html|<html[\s>]/i.test(head)) return 'html';
  if (/<(?:[^\s<>:]+:)?xfdf[\s>]/.test(head)) return 'xfdf';
  return head.startsWith('<') ? 'xml' : head.startsWith('{') ? 'json' : 'csv';
}

function importJson(text: string): FormValues {
  const file: unknown = JSON.parse(text);
  const inside = isRecord(file) && typeof file.fields === 'object' ? file.fields : file;
  if (!isRecord(inside)) throw new Error(t('JSON sans liste de champs'));
  return Object.fromEntries(
    Object.entries(inside).flatMap(([name, value]) => {
      const answer = answerOf(value);
      return answer === undefined ? [] : [[name, answer]];
    }),
  );
}

function answerOf(value: unknown): FormValue | undefined {
  if (Array.isArray(value)) return value.map(String);
  if (typeof value === 'number') return String(value);
  return typeof value === 'string' || typeof value === 'boolean' ? value : undefined;
}
