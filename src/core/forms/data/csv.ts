// Tables for spreadsheets. Answers may come from strangers, and a spreadsheet takes some texts for formulas, which can
// fetch and send data.
import { t } from '../../i18n';
import type { FormValues } from '../formValue';
import { parseReadable, readableAnswer } from './answerText';

const BYTE_ORDER_MARK = '\ufeff';

/** Without an operator between them, digits are a number: "-12,5", "+33 6 12 34 56 78". */
const NUMBER = /^[-+]?[\d\s.,()]*$/;
/** After white space too, which some spreadsheets pass over. */
const FORMULA = /^(?:\s*[=+\-@＝＋－＠]|[\t\r\n])/;
/** A formula that can do harm, where a spreadsheet parts the cells at other characters too. */
const HIDDEN_FORMULA = /([;,\t\r\n][^\S\t\r\n]*)('*)(?=[=+\-@＝＋－＠][^;,\t\r\n]*[(|!])/g;

/** An apostrophe makes a text of what would be a formula. The import takes it away, so one more stands before others. */
function asText(cell: string) {
  const safe = cell.replace(HIDDEN_FORMULA, "$1'$2");
  return FORMULA.test(cell.replace(/^'+/, '')) && !NUMBER.test(cell) ? `'${safe}` : safe;
}
function asWritten(cell: string) {
  const isMarked = cell.startsWith("'") && FORMULA.test(cell.replace(/^'+/, ''));
  return (isMarked ? cell.slice(1) : cell).replace(HIDDEN_FORMULA, (_, before, marks) => before + marks.slice(1));
}

const csvCell = (cell: string, separator: string) =>
  /["\r\n]/.test(cell) || cell.includes(separator) ? `"${cell.replaceAll('"', '""')}"` : cell;

export const writeCsv = (rows: readonly (readonly string[])[], separator = ';') =>
  BYTE_ORDER_MARK +
  rows.map(cells => `${cells.map(cell => csvCell(asText(cell), separator)).join(separator)}\r\n`).join('');

/** "2026-11-25 10:37", which every spreadsheet takes for a date. */
export function timeCell(date: string) {
  const time = new Date(date);
  if (Number.isNaN(time.getTime())) return date;
  const [day, hour] = new Date(time.getTime() - time.getTimezoneOffset() * 60_000).toISOString().split('T');
  return `${day} ${hour?.slice(0, 5)}`;
}

export const exportCsv = (values: FormValues, separator = ';') =>
  writeCsv([Object.keys(values), Object.values(values).map(readableAnswer)], separator);

function parseCsv(text: string, separator: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = '';
  let isQuoted = false;
  const endCell = () => {
    row.push(cell);
    cell = '';
  };
  const endRow = () => {
    endCell();
    rows.push(row);
    row = [];
  };
  for (let at = 0; at < text.length; at++) {
    const character = text[at] as string;
    if (isQuoted && character === '"' && text[at + 1] === '"') {
      cell += '"';
      at++;
    } else if (character === '"') isQuoted = !isQuoted;
    else if (isQuoted) cell += character;
    else if (character === separator) endCell();
    else if (character === '\r' || character === '\n') {
      endRow();
      if (character === '\r' && text[at + 1] === '\n') at++;
    } else cell += character;
  }
  if (cell || row.length) endRow();
  return rows;
}

/** The one that parts the first line into the most cells. */
function separatorOf(text: string) {
  const [line = ''] = text.split(/\r?\n/, 1);
  const count = (separator: string) => line.split(separator).length;
  return [';', '\t', ','].reduce((best, other) => (count(other) > count(best) ? other : best));
}

/** A row of names, then one of answers. `skipped` counts the rows that follow, each of another form. */
export function importCsv(text: string): { values: FormValues; skipped: number } {
  const isEmpty = (row: readonly string[]) => row.every(cell => !cell);
  const rows = parseCsv(text, separatorOf(text));
  const first = rows.findIndex(row => !isEmpty(row));
  const names = rows[first] ?? [];
  const below = rows.slice(first + 1);
  // Of a form that is empty, the answers are an empty row.
  const answers = below.find(row => !isEmpty(row)) ?? below[0];
  if (first < 0 || !answers) throw new Error(t('CSV attendu : une ligne de noms de champs, une ligne de valeurs'));
  return {
    values: Object.fromEntries(
      names.flatMap((name, at) => (name ? [[asWritten(name), parseReadable(asWritten(answers[at] ?? ''))]] : [])),
    ),
    skipped: Math.max(0, below.filter(row => !isEmpty(row)).length - 1),
  };
}
