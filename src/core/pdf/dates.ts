// Dates as PDF writes them (ISO 32000-1, 7.9.4). One without a zone is universal time for some, local time for others.
import { PDFString } from './pdflib';

const DATE = /^D?:?(\d{4})(\d\d)?(\d\d)?(\d\d)?(\d\d)?(\d\d)?\s*([Zz+-])?\s*(\d\d)?'?\s*(\d\d)?/;

/** Some programs write their dates as other formats have them: "2026-11-16T10:30:00Z". */
function parseOther(text: string): Date | undefined {
  const time = /\d{4}/.test(text) ? Date.parse(text) : Number.NaN;
  return Number.isNaN(time) ? undefined : new Date(time);
}

/** The numbers of a date from the year to the second, as the constructor of dates takes them. */
function fieldsOf(match: RegExpExecArray) {
  const field = (index: number, otherwise = 0) => Number(match[index] ?? otherwise);
  return [field(1), field(2, 1) - 1, field(3, 1), field(4), field(5), field(6)] as const;
}

function parse(text = '', withoutZone: 'universal' | 'local'): Date | undefined {
  const match = DATE.exec(text.trim());
  if (!match || (!match[2] && /[-T]/.test(text))) return parseOther(text);
  const [zone, hours = 0, minutes = 0] = match.slice(7);
  if (!zone && withoutZone === 'local') return new Date(...fieldsOf(match));
  const sign = zone === '+' ? 1 : zone === '-' ? -1 : 0;
  return new Date(Date.UTC(...fieldsOf(match)) - sign * (Number(hours) * 60 + Number(minutes)) * 60_000);
}

/** Without a zone, universal time: the dates of the document itself. */
export const parsePdfDate = (text: string | undefined) => parse(text, 'universal');

/** Without a zone, the time of the workstation: the dates of attachments and comments. */
export const isoFromPdfDate = (text: string | undefined) => parse(text, 'local')?.toISOString();

/**
 * The day and the time as they are written, whatever their zone: a search for a day means the one that the document
 * tells. Undefined for what is no PDF date.
 */
export function dateAsWritten(text = ''): Date | undefined {
  const match = DATE.exec(text.trim());
  if (!match) return undefined;
  const fields = fieldsOf(match);
  const date = new Date(...fields);
  // The constructor takes the years below 100 for those of the last century.
  if (fields[0] < 100) date.setFullYear(date.getFullYear() - 1900);
  return date;
}

/** A date in universal time, as an object of a PDF. */
export const dateString = (date: Date) => PDFString.fromDate(date);

/** A date in universal time: "D:20260101123456Z". */
export const universalPdfDate = (date: Date) => dateString(date).asString();

/** A date in local time with its offset, as signatures and files of comments have it; empty for what is no date. */
export function localPdfDate(iso: string): string {
  const time = Date.parse(iso);
  if (Number.isNaN(time)) return '';
  const minutes = -new Date(time).getTimezoneOffset();
  const local = new Date(time + minutes * 60_000).toISOString().slice(0, 19).replace(/[-T:]/g, '');
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const offset = `${two(Math.abs(minutes) / 60)}'${two(Math.abs(minutes) % 60)}'`;
  return `D:${local}${minutes < 0 ? '-' : '+'}${offset}`;
}
