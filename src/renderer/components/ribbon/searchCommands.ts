import { plain, plainWords } from '../../../shared/withoutAccents';
import { COMMAND_IDS, COMMANDS, type CommandId } from '../../commands';
import { onWindows } from '../../platform/onWindows';

/** Labels that begin with the first word, then those that hold every word, then descriptions; the shorter first. */
export function searchCommands(query: string, limit = 8): CommandId[] {
  const words = plainWords(query);
  const [first] = words;
  if (!first) return [];
  const holdsAll = (text: string) => words.every(word => text.includes(word));

  return COMMAND_IDS.flatMap(id => {
    if (id === 'windowsSearch' && !onWindows) return [];
    const label = plain(COMMANDS[id].label);
    if (!holdsAll(`${label} ${plain(COMMANDS[id].description ?? '')}`)) return [];
    const tier = label.startsWith(first) ? 0 : holdsAll(label) ? 1 : 2;
    return { id, score: tier * 1000 + label.length };
  })
    .sort((a, b) => a.score - b.score)
    .slice(0, limit)
    .map(({ id }) => id);
}
