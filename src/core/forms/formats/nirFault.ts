import { t } from '../../i18n';

/** What is wrong with a French social security number, without its spaces. */
export function nirFault(number: string): string | undefined {
  if (!/^[1-478]\d{4}(?:\d{2}|2[AB])\d{8}$/.test(number))
    return t('Numéro de sécurité sociale attendu : 15 chiffres, clé comprise (par exemple 1 85 05 78 006 084 91).');
  const digits = number.slice(0, 13).replace('2A', '19').replace('2B', '18');
  return 97 - (Number(digits) % 97) === Number(number.slice(13))
    ? undefined
    : t('Clé du numéro de sécurité sociale incorrecte : vérifiez le numéro.');
}
