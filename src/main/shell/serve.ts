import type { DesktopEvent, DesktopEventValues } from '../../bridge/contract';
import type { Handlers, Member, Members } from '../../bridge/member';
import type { Shell, View } from './shell';

/** Who asks, and whether he still waits for the answer. */
export interface Caller {
  view: View;
  signal: AbortSignal;
}
export type PageHandlers<M extends Members> = Handlers<M, Caller>;

/** Answers the members of a group. The contract reads every value before a handler sees it. */
export function serve<M extends Members>(shell: Pick<Shell, 'handle'>, members: M, handlers: PageHandlers<M>) {
  for (const [name, handler] of Object.entries(handlers) as [
    string,
    (caller: Caller, ...values: unknown[]) => unknown,
  ][]) {
    const { args } = members[name] as Extract<Member, { kind: 'request' }> | { args?: undefined };
    shell.handle(name, (view, signal, ...values) =>
      handler({ view, signal }, ...(args ?? []).map((read, index) => read(values[index]))),
    );
  }
}

/** Tells the pages of all tabs. */
export type TellPages = <Name extends DesktopEvent>(name: Name, ...values: DesktopEventValues<Name>) => void;

/** Tells a page something that it can listen to. */
export function tellPage<Name extends DesktopEvent>(view: View, name: Name, ...values: DesktopEventValues<Name>) {
  view.tell(name, ...values);
}
