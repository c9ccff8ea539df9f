const SEPARATORS = [';', '\t', '|', ','];
const LINES = 50;

/** What stands between the cells of a CSV text: what each line has equally often, before what only some have. */
export function separatorOf(text: string): string {
  const lines = linesOf(text);
  const scores = SEPARATORS.map(separator => {
    const counts = lines.map(line => line.split(separator).length - 1);
    const [first = 0] = counts;
    return first && counts.filter(count => count === first).length + first / 1000;
  });
  return SEPARATORS[scores.indexOf(Math.max(...scores))] as string;
}

/** The first ones, without what is in quotes: it can hold separators and line ends. */
const linesOf = (text: string) =>
  text
    .slice(0, 100_000)
    .replace(/"[^"]*"/g, '')
    .split('\n', LINES)
    .filter(line => line.trim());
