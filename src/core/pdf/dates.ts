// Dates as PDF writes them (ISO 32000-1, 7.9.4). One without a zone is universal time for some, local time for others.
import { PDFString } from './pdflib';

const DATE = /^D?:?(\d{4})(\d\d)?(\d\d)?(\d\d)?(\d\d)?(\d\d)?\s*([Zz+-])?\s*(\d\d)?'?\s*(\d\d)?/;

/** Some programs write their dates as other formats have them: "2026-11-16T10:30:00Z". */
function parseOther(text: string): Date | undefined {
  const time = /\d{4}/.test(text) ? Date.parse(text) : Number.NaN;
  return Number.isNaN(time) ? undefined : new Date(time);
}

function parse(text = '', withoutZone: 'universal' | 'local'): Date | undefined {
  const match = DATE.exec(text.trim());
  if (!match || (!match[2] && /[-T]/.test(text))) return parseOther(text);
  const field = (index: number, otherwise = 0) => Number(match[index] ?? otherwise);
  const fields = [field(1), field(2, 1) - 1, field(3, 1), field(4), field(5), field(6)] as const;
  const zone = match[7];
  if (!zone && withoutZone === 'local') return new Date(...fields);
  const sign = zone === '+' ? 1 : zone === '-' ? -1 : 0;
  return new Date(Date.UTC(...fields) - sign * (field(8) * 60 + field(9)) * 60_000);
}

/** Without a zone, universal time: the dates of the document itself. */
export const parsePdfDate = (text: string | undefined) => parse(text, 'universal');

/** Without a zone, the time of the workstation: the dates of attachments and comments. */
export const isoFromPdfDate = (text: string | undefined) => parse(text, 'local')?.toISOString();

/** In universal time. */
export const dateString = (date: Date) => PDFString.fromDate(date);

/** In local time with its offset, as files of comments have it; empty for what is no date. */
export function pdfDate(iso: string): string {
  const time = Date.parse(iso);
  if (Number.isNaN(time)) return '';
  const minutes = -new Date(time).getTimezoneOffset();
  const local = new Date(time + minutes * 60_000).toISOString().slice(0, 19).replace(/[-T:]/g, '');
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const offset = `${two(Math.abs(minutes) / 60)}'${two(Math.abs(minutes) % 60)}'`;
  return `D:${local}${minutes < 0 ? '-' : '+'}${offset}`;
}
