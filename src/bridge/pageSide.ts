import type { Line } from './line';
import type { Argument, Member, Members, PageSide } from './member';

/** The members that the page answers itself. */
export type Locals<M extends Members> = Pick<
  PageSide<M>,
  { [Name in keyof M]: M[Name] extends { kind: 'local' } ? Name : never }[keyof M]
>;

type Run = (...values: unknown[]) => unknown;

/** Makes the page's side of a group of members: an object that nobody can change. */
export function pageSide<M extends Members>(
  members: M,
  line: Line,
  ...[locals]: [keyof Locals<M>] extends [never] ? [] : [locals: Locals<M>]
): PageSide<M> {
  const sides = Object.entries(members).map(([name, member]) => [
    name,
    member.kind === 'local' ? locals?.[name as keyof Locals<M>] : sideOf(name, member, line),
  ]);
  return Object.freeze(Object.fromEntries(sides));
}

function sideOf(name: string, member: Exclude<Member, { kind: 'local' }>, line: Line): Run {
  switch (member.kind) {
    case 'request':
      return async (...values) => {
        const signal = values[member.args.length];
        return line.request(name, readAll(member.args, values), signal instanceof AbortSignal ? signal : undefined);
      };
    case 'message':
      return (...values) => {
        try {
          line.message(name, readAll(member.args, values));
        } catch {
          // A message never fails: what can't be read or sent is not said.
        }
      };
    case 'synchronous':
      return () => line.synchronous(name);
    case 'event':
      return handler => line.on(name, (...values) => (handler as Run)(...readAll(member.args, values)));
  }
}

const readAll = (args: readonly Argument[], values: unknown[]) => args.map((read, index) => read(values[index]));
