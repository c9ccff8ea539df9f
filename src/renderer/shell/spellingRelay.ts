import type { Line } from '../../bridge/line';
import { pageSide } from '../../bridge/pageSide';
import { type SpellMenu, spellingMembers } from '../../bridge/spelling';

/**
 * Lets the core's edit menu of input fields ask the page's speller. Returns what puts a speller in its place; without
 * one no word is misspelt, and the core need not wait for its answer.
 */
export function relaySpelling(line: Line): (menu: SpellMenu) => void {
  const core = pageSide(spellingMembers, line);
  let speller: SpellMenu | undefined;

  const wordAt = (x: number, y: number) => {
    try {
      return speller?.at(x, y) ?? null;
    } catch {
      return null;
    }
  };
  core.spellAt((question, x, y) => core.spellAnswer(question, wordAt(x, y)));
  core.spellReplace(text => speller?.replace(text));
  core.spellAdd(() => speller?.add());

  return menu => {
    speller = menu;
  };
}
