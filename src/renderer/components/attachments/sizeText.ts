import { t } from '../../i18n';

export function sizeText(size: number | undefined) {
  if (size === undefined) return '';
  if (size < 1024) return t('{n} o', { n: size });
  if (size < 1024 ** 2) return t('{n} Ko', { n: Math.round(size / 1024) });
  return t('{n} Mo', { n: (size / 1024 ** 2).toFixed(1) });
}
