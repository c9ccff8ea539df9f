import { t } from '../i18n';

const LONGEST = 120;

/** Under which a stamp is written: its label, as far as every system takes it. */
export function stampFileName(label: string, extension: string): string {
  const name = label
    .replace(/[<>:"/\\|?*]|\p{Cc}/gu, '-')
    .replace(/[. ]+$/, '')
    .trim();
  return `${[...(name || t('Tampon'))].slice(0, LONGEST).join('')}.${extension}`;
}
