const numbers = new WeakMap<object, number>();
let last = 0;

/** Tells apart, in a key, what has no words of its own. */
export function numberOf(thing: object | undefined) {
  const number = thing ? (numbers.get(thing) ?? ++last) : 0;
  if (thing) numbers.set(thing, number);
  return number;
}
