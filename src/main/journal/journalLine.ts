export type JournalLevel = 'INFO' | 'AVERT' | 'ERREUR';

export interface JournalEntry {
  at: Date;
  level: JournalLevel;
  /** The area of the program, in a word or two. */
  category: string;
  message: string;
  detail?: string | undefined;
}

/** No text is looked at beyond this length: a page can send any. */
const READ_AT_MOST = 50_000;

/** An entry as it stands in the file: one line, then its details, indented. */
export function journalLine({ at, level, category, message, detail }: JournalEntry, mask = (text: string) => text) {
  // Masked before it is cut: half a password is one too.
  const clean = (text: string, longest: number) => {
    const known = mask(
      String(text ?? '')
        .slice(0, READ_AT_MOST)
        .replace(/\r\n?/g, '\n')
        .replace(/[^\P{Cc}\t\n]/gu, ''),
    );
    return known.length > longest ? `${known.slice(0, longest)}…` : known;
  };

  const [first, ...others] = clean(message, 1000).trim().split('\n');
  const area = clean(category, 80).replaceAll('\n', ' ').trim();
  const head = `${journalStamp(at)} ${level.padEnd(6)} [${area || '?'}] ${first || '(sans message)'}`;

  const rest = clean([...others, ...(detail ? [detail] : [])].join('\n'), 6000);
  return `${[head, ...indented(rest.replace(/^(?:[ \t]*\n)+/, '').trimEnd())].join('\n')}\n`;
}

/** Four spaces before each line, whatever indentation all of them had. */
function indented(text: string): string[] {
  if (!text) return [];
  const lines = text.split('\n').map(line => line.trimEnd());
  const margin = Math.min(...lines.filter(Boolean).map(line => line.search(/[^ \t]/)));
  return lines.map(line => (line ? `    ${line.slice(margin)}` : ''));
}

/** Local time to the millisecond, "2026-11-25 10:37:12.345". */
export function journalStamp(at: Date): string {
  const digits = (value: number, count = 2) => String(value).padStart(count, '0');
  const date = [at.getFullYear(), digits(at.getMonth() + 1), digits(at.getDate())].join('-');
  const time = [at.getHours(), at.getMinutes(), at.getSeconds()].map(value => digits(value)).join(':');
  return `${date} ${time}.${digits(at.getMilliseconds(), 3)}`;
}

/** The end of a text that is too long, from the first line that is whole. */
export function endOf(text: string, longest: number): string {
  if (text.length <= longest) return text;
  const end = text.slice(-longest);
  return end.slice(end.indexOf('\n') + 1);
}

export const lastLines = (text: string, count: number) => text.trimEnd().split('\n').slice(-count).join('\n');

/** The same time to the second. */
export const localTime = (at: Date | string) => journalStamp(new Date(at)).slice(0, 19);
