import { plainName } from '../../shared/plainName';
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

/** Of an attachment: one name, not a path. */
export function fileNameFor(name: string, contentType: string): string {
  const cleaned = plainName(name).replace(/[\\/]/g, '-');
  return cleaned.trim() || `${t('piece-jointe')}${EXTENSIONS.get(contentType) ?? ''}`;
}
