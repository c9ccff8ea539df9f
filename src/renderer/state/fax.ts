import { cleanFaxNumber, type FaxRecipient, readFaxFormats } from '../../core/fax/faxAddress';
import { isRecord, textOrNone } from '../../shared/json';
import { readStoredJson, writeStoredJson } from './storage/storage';

const KEY = 'ostrel.fax';
const MOST_SAVED = 50;

/** "g4" and "g3" are pictures of the pages, as fax machines write them. */
export type FaxAttachment = 'pdf' | 'g4' | 'g3';

export interface FaxSettings {
  /** Of the addresses of the fax service. */
  template: string;
  /** The templates that the user keeps. */
  formats: readonly string[];
  /** Remembered recipients, the oldest first. */
  saved: readonly FaxRecipient[];
  from: string;
  fromNumber: string;
  attachment: FaxAttachment;
  /** Whether the fax begins with a cover page. */
  cover: boolean;
}

export function readFaxAttachment({ tiff, tiffCompression }: Record<string, unknown>): FaxAttachment {
  if (tiff !== true) return 'pdf';
  return tiffCompression === 'g3' ? 'g3' : 'g4';
}

/** Until the user has said who sends, it is the author of his comments. */
export function loadPrefs(author: string): FaxSettings {
  const json = readStoredJson(KEY);
  const stored = isRecord(json) ? json : {};
  // Without the domain of a service, which only the user knows.
  const template = textOrNone(stored.template) ?? '{numero}@';
  return {
    template,
    formats: readFaxFormats(stored.formats, template),
    saved: Array.isArray(stored.saved) ? stored.saved.flatMap(readRecipient).slice(-MOST_SAVED) : [],
    from: textOrNone(stored.from) ?? author,
    fromNumber: textOrNone(stored.fromNumber) ?? '',
    attachment: readFaxAttachment(stored),
    cover: stored.cover !== false,
  };
}

function readRecipient(entry: unknown): FaxRecipient[] {
  const { name, number } = isRecord(entry) ? entry : {};
  return typeof number === 'string' ? [{ name: textOrNone(name) ?? '', number }] : [];
}

/** A fax goes on also where they can't be kept. */
export const savePrefs = ({ attachment, ...settings }: FaxSettings) =>
  writeStoredJson(KEY, {
    ...settings,
    tiff: attachment !== 'pdf',
    ...(attachment === 'g3' && { tiffCompression: 'g3' }),
  });

const hasNumber = (recipients: readonly FaxRecipient[], number: string) =>
  recipients.some(recipient => cleanFaxNumber(recipient.number) === cleanFaxNumber(number));

export const NOBODY: FaxRecipient = { name: '', number: '' };

/** Unless he has no number, or one that is there already. */
export const withRecipient = (recipients: readonly FaxRecipient[], { name, number }: FaxRecipient) =>
  !cleanFaxNumber(number) || hasNumber(recipients, number)
    ? recipients
    : [...recipients, { name: name.trim(), number: number.trim() }];

/** A number that is known keeps its name; of too many, the oldest go. */
export const withRecipients = (saved: FaxSettings['saved'], recipients: readonly FaxRecipient[]) =>
  [...saved, ...recipients.filter(({ number }) => !hasNumber(saved, number))]
    .map(({ name, number }) => ({ name, number }))
    .slice(-MOST_SAVED);
