/** Gives each thing a number of its own, from 0, for keys that have to tell things apart. */
export function createNumbering() {
  const numbers = new Map<unknown, number>();
  return (thing: unknown): number => {
    const number = numbers.get(thing) ?? numbers.size;
    numbers.set(thing, number);
    return number;
  };
}
