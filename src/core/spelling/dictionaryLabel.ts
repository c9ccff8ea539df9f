import { french, t } from '../i18n';

const BUNDLED: ReadonlyMap<string, string> = new Map([
  ['fr', french('Français (Grammalecte, fourni)')],
  ['en', french('Anglais (américain, fourni)')],
  ['es', french('Espagnol (fourni)')],
  ['de', french('Allemand (fourni)')],
]);

const LANGUAGES: ReadonlyMap<string, string> = new Map([
  ['fr', french('Français')],
  ['en', french('Anglais')],
  ['de', french('Allemand')],
  ['es', french('Espagnol')],
  ['it', french('Italien')],
  ['pt', french('Portugais')],
  ['nl', french('Néerlandais')],
  ['ca', french('Catalan')],
  ['br', french('Breton')],
  ['oc', french('Occitan')],
  ['eu', french('Basque')],
  ['co', french('Corse')],
  ['pl', french('Polonais')],
  ['ro', french('Roumain')],
  ['ar', french('Arabe')],
  ['tr', french('Turc')],
  ['el', french('Grec')],
]);

/** The name of a dictionary as the user sees it. */
export function dictionaryLabel(code: string) {
  const own = BUNDLED.get(code);
  if (own) return t(own);
  const language = LANGUAGES.get(code.slice(0, 2).toLowerCase());
  return language ? `${t(language)} (${code})` : code;
}
