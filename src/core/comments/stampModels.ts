import { french } from '../i18n';

export const STAMP_MODELS = [
  { id: 'dateTimeAuthor', label: french('Date, heure et nom') },
  { id: 'dateAuthor', label: french('Date et nom') },
  { id: 'dateTime', label: french('Date et heure') },
  { id: 'date', label: french('Date seule') },
  { id: 'authorOrg', label: french('Nom, service et organisme') },
  { id: 'initialsDate', label: french('Identifiant court et date') },
  { id: 'initials2Date', label: french('Deuxième identifiant court et date') },
] as const;

/** What the second line of a dynamic stamp says. */
export type StampModel = (typeof STAMP_MODELS)[number]['id'];
