import { t } from '../i18n';

/** For files without a name, which would open with no program. */
const EXTENSIONS = new Map([
  ['message/rfc822', '.eml'],
  ['application/vnd.ms-outlook', '.msg'],
  ['text/calendar', '.ics'],
  ['text/vcard', '.vcf'],
  ['text/plain', '.txt'],
  ['text/html', '.html'],
  ['image/jpeg', '.jpg'],
  ['image/png', '.png'],
  ['image/gif', '.gif'],
  ['application/pdf', '.pdf'],
]);

/** Of an attachment: one name, not a path, and no characters that make it read as another. */
export function fileNameFor(name: string, contentType: string): string {
  const cleaned = name.replace(/[\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu, '').replace(/[\\/]/g, '-');
  return cleaned.trim() || `${t('piece-jointe')}${EXTENSIONS.get(contentType) ?? ''}`;
}
