import { plainName } from '../../shared/plainName';
import { t } from '../i18n';

const LONGEST = 120;

/** Under which a stamp is written: its label, as far as every system takes it. */
export function stampFileName(label: string, extension: string): string {
  const name = plainName(label)
    .replace(/[<>:"/\\|?*]/g, '-')
    .replace(/[. ]+$/, '')
    .trim();
  return `${[...(name || t('Tampon'))].slice(0, LONGEST).join('')}.${extension}`;
}
