declare const passed: unique symbol;

/**
 * One argument of a member: the page passes `Passed`, the core's handler receives what the reader makes of it.
 * Readers run at both ends, so a page sends no more than it should and the core trusts no page.
 */
export type Argument<Passed = unknown, Received = Passed> = ((value: unknown) => Received) & {
  readonly [passed]?: Passed;
};
type Arguments = readonly Argument[];
type PassedBy<A extends Arguments> = { -readonly [I in keyof A]: A[I] extends Argument<infer P, unknown> ? P : never };
type ReceivedBy<A extends Arguments> = { -readonly [I in keyof A]: ReturnType<A[I]> };

/** Passed as it is; the handler checks it. */
export const given =
  <Passed = unknown>(): Argument<Passed, unknown> =>
  value =>
    value;

/** True only for `true` itself. */
export const flag: Argument<boolean> = value => value === true;

/** The value's text form, cut to a length in UTF-16 code units. */
export const text =
  (longest = Number.POSITIVE_INFINITY): Argument<string> =>
  value =>
    String(value ?? '').slice(0, longest);

/** Taken from a text only: anything else is empty, and refused later. */
export const path: Argument<string> = value => (typeof value === 'string' ? value : '');

/** The value as a number; NaN for what is none. */
export const number: Argument<number> = value => (typeof value === 'symbol' ? Number.NaN : Number(value));

/** Empty for what are none. */
export const bytes: Argument<Uint8Array> = value => (value instanceof Uint8Array ? value : new Uint8Array());

/** A list, cut to its first entries; empty for what is no list. */
export const listOf =
  <Passed, Received>(
    read: Argument<Passed, Received>,
    most = Number.POSITIVE_INFINITY,
  ): Argument<Passed[], Received[]> =>
  value =>
    Array.isArray(value) ? value.slice(0, most).map(entry => read(entry)) : [];

export const optional =
  <Passed, Received>(read: Argument<Passed, Received>): Argument<Passed | undefined, Received | undefined> =>
  value =>
    // On its way through JSON an undefined value becomes null.
    value == null ? undefined : read(value);

/** Asks the core and settles with its answer, or fails with its message. A signal after the arguments gives it up. */
export interface RequestMember<A extends Arguments = Arguments, Answer = unknown> {
  readonly kind: 'request';
  readonly args: A;
  readonly answer?: Answer;
}
/** Tells the core something; nothing comes back, and it never fails. */
export interface MessageMember<A extends Arguments = Arguments> {
  readonly kind: 'message';
  readonly args: A;
}
/** Holds the page until the core has answered. */
export interface SynchronousMember<Answer = unknown> {
  readonly kind: 'synchronous';
  readonly answer?: Answer;
}
/** Something the core tells the page; the page passes a handler and gets back what takes it away again. */
export interface EventMember<A extends Arguments = Arguments> {
  readonly kind: 'event';
  readonly args: A;
}
/** Answered in the page itself, by the function that `pageSide` gets for it. */
export interface LocalMember<Run extends (...values: never[]) => unknown = () => unknown> {
  readonly kind: 'local';
  readonly run?: Run;
}
export type Member =
  RequestMember | MessageMember | SynchronousMember | EventMember | LocalMember<(...values: never[]) => unknown>;
export type Members = Readonly<Record<string, Member>>;

export const request = <A extends Arguments>(...args: A) => ({
  answers: <Answer>(): RequestMember<A, Answer> => ({ kind: 'request', args }),
});
export const message = <A extends Arguments>(...args: A): MessageMember<A> => ({ kind: 'message', args });
export const synchronous = <Answer>(): SynchronousMember<Answer> => ({ kind: 'synchronous' });
export const event = <A extends Arguments>(...args: A): EventMember<A> => ({ kind: 'event', args });
export const local = <Run extends (...values: never[]) => unknown>(): LocalMember<Run> => ({ kind: 'local' });

/** The page's side of a group of members. */
export type PageSide<M extends Members> = {
  readonly [Name in keyof M]: M[Name] extends RequestMember<infer A, infer Answer>
    ? (...values: [...PassedBy<A>, signal?: AbortSignal]) => Promise<Answer>
    : M[Name] extends MessageMember<infer A>
      ? (...values: PassedBy<A>) => void
      : M[Name] extends SynchronousMember<infer Answer>
        ? () => Answer
        : M[Name] extends EventMember<infer A>
          ? (handler: (...values: PassedBy<A>) => void) => () => void
          : M[Name] extends LocalMember<infer Run>
            ? Run
            : never;
};

/** The core's side: a handler for each request and message whose service exists. */
export type Handlers<M extends Members, Caller> = {
  readonly [Name in keyof M as M[Name] extends EventMember | LocalMember
    ? never
    : Name]?: M[Name] extends RequestMember<infer A, infer Answer>
    ? (caller: Caller, ...values: ReceivedBy<A>) => Answer | Promise<Answer>
    : M[Name] extends MessageMember<infer A>
      ? (caller: Caller, ...values: ReceivedBy<A>) => void | Promise<void>
      : M[Name] extends SynchronousMember<infer Answer>
        ? (caller: Caller) => Answer
        : never;
};

export type EventNames<M extends Members> = {
  [Name in keyof M]: M[Name] extends EventMember ? Name : never;
}[keyof M];
/** The values that an event carries, as the core gives them. */
export type EventValues<M extends Members, Name extends EventNames<M>> =
  M[Name] extends EventMember<infer A> ? PassedBy<A> : never;
