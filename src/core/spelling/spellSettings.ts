import { parseJson } from '../../shared/json';
import { autoSpellDictionaries, BUNDLED_SPELL_DICTIONARIES } from './dictionaries';

export interface SpellSettings {
  /** Unknown words are underlined while the user types. */
  asYouType: boolean;
  /** "#rrggbb"; null for the usual red. */
  color: string | null;
  /** The preferred one first. */
  dictionaries: readonly string[];
  /** The user has chosen them; otherwise they follow the language of the interface. */
  chosen: boolean;
}

export function parseSpellSettings(text: string | undefined, language: string): SpellSettings {
  const { asYouType, color, dictionaries, chosen } = Object(parseJson(text));
  const codes: string[] = Array.isArray(dictionaries)
    ? [...new Set(dictionaries.filter(code => typeof code === 'string' && /^[a-z0-9_-]{2,40}$/i.test(code)))]
    : [];
  // Earlier versions stored French for everybody: that was no choice.
  const isChosen = codes.length > 0 && (chosen === true || (chosen === undefined && codes.join() !== 'fr'));
  return {
    asYouType: typeof asYouType === 'boolean' ? asYouType : true,
    color: typeof color === 'string' && /^#[0-9a-f]{6}$/i.test(color) ? color : null,
    dictionaries: isChosen ? codes : autoSpellDictionaries(language, BUNDLED_SPELL_DICTIONARIES),
    chosen: isChosen,
  };
}
