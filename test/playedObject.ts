import type { Automation, Value } from '../src/main/tools/windows/calls/automation';

type Members = Record<string, unknown>;

/** An object of Office, or of a scanner, whose members are those of a plain one. It has no others. */
export function playedObject(members: Members): Automation {
  const known = (name: string) => {
    if (!(name in members)) throw new Error(`no member ${name}`);
    return members[name];
  };
  return {
    get<Type extends Value>(name: string, ...values: unknown[]) {
      const member = known(name);
      const result = typeof member === 'function' ? member.apply(members, values) : member;
      return (isPlain(result) ? playedObject(result) : result) as Type;
    },
    put(name, value) {
      known(name);
      members[name] = value;
    },
    free() {},
  };
}

const isPlain = (value: unknown): value is Members => typeof value === 'object' && value !== null && !('put' in value);

/** A collection, which counts from 1. */
export const playedList = (...items: unknown[]) => ({
  Count: items.length,
  Item: (index: number) => items[index - 1],
});
