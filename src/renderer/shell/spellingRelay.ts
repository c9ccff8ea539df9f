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

  core.spellAt(async (question, x, y) => {
    const word = await speller?.at(x, y).catch(() => null);
    core.spellAnswer(question, word ?? null);
  });
  core.spellReplace(text => speller?.replace(text));
  core.spellAdd(() => speller?.add());

  return menu => {
    speller = menu;
  };
}
