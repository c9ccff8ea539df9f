import type { LanguageCode } from '../../core/i18n';

/** The keys that bear another name in another language, by their French name. */
export const KEY_NAMES: ReadonlyMap<string, { readonly [Language in LanguageCode]?: string }> = new Map([
  ['Maj', { en: 'Shift', de: 'Umschalt', es: 'Mayús' }],
  ['Suppr', { en: 'Del', de: 'Entf', es: 'Supr' }],
  ['Début', { en: 'Home', de: 'Pos1', es: 'Inicio' }],
  ['Fin', { en: 'End', de: 'Ende', es: 'Fin' }],
  ['Pg préc', { en: 'PgUp', de: 'Bild↑', es: 'RePág' }],
  ['Pg suiv', { en: 'PgDn', de: 'Bild↓', es: 'AvPág' }],
  ['Échap', { en: 'Esc', de: 'Esc', es: 'Esc' }],
  ['Entrée', { en: 'Enter', de: 'Eingabe', es: 'Intro' }],
  ['Ctrl', { de: 'Strg' }],
  ['ArrowLeft', { fr: '←', en: '←', de: '←', es: '←' }],
  ['ArrowRight', { fr: '→', en: '→', de: '→', es: '→' }],
]);
