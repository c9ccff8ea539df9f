import { french } from '../i18n';

/** What the search for personal data offers, in this order. `label` is shown through `t`. */
export const REDACT_PATTERNS = [
  { id: 'phone', label: french('Numéros de téléphone'), example: '06 12 34 56 78' },
  { id: 'email', label: french('Adresses e-mail'), example: 'jeanne.martin@exemple.fr' },
  { id: 'iban', label: french('Comptes bancaires (IBAN)'), example: 'FR76 3000 6000 0112 3456 7890 189' },
  { id: 'nir', label: french('Numéros de sécurité sociale'), example: '2 85 05 78 006 084 36' },
  {
    id: 'nirForeign',
    label: french('Sécurité sociale d’autres pays (Belgique, Suisse, Luxembourg, Canada)'),
    example: '85.07.30-033.28',
  },
  { id: 'card', label: french('Cartes bancaires'), example: '4970 1012 3456 7893' },
  { id: 'date', label: french('Dates'), example: '14/07/2026' },
  { id: 'postal', label: french('Codes postaux suivis d’une commune'), example: '75011 Paris' },
] as const;

export type RedactPatternId = (typeof REDACT_PATTERNS)[number]['id'];
