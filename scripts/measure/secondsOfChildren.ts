import { readFileSync } from 'node:fs';

/** How long the processors have worked for the programs that this one has started and seen end, and for theirs. */
export function secondsOfChildren() {
  const [, user = 0, system = 0] = /^.*\) (?:\S+ ){13}(\d+) (\d+)/.exec(readFileSync('/proc/self/stat', 'utf8')) ?? [];
  return (Number(user) + Number(system)) / 100;
}
