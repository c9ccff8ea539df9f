import { Signal } from '../../shared/signal';
import { guarded } from '../guarded';
import type { AppWindow } from './appWindow';

/** One record of a window's state. Each window has its own value of it, which is replaced and never changed. */
export interface Slice<Value> {
  /** At the first reading. */
  load(): Value;
  /** After each change. Where other tabs write into the same record, it stores the change alone. */
  save?(value: Value, change: Partial<Value>): void;
}

/** What follows from other state. */
export interface Derived<Value> {
  inputs(app: AppWindow): readonly unknown[];
  compute(...inputs: readonly unknown[]): Value;
}

export type Readable<Value> = Slice<Value> | Derived<Value>;

export const defineSlice = <Value extends object>(initial: Value): Slice<Value> => ({ load: () => initial });

/** A slice that is kept from one start to the next. */
export const storedSlice = <Value extends object>(load: () => Value, save: Slice<Value>['save']): Slice<Value> => ({
  load,
  save,
});

/** `compute` runs when its value is asked for and one of the inputs is another than last time. */
export const derive = <const Inputs extends readonly unknown[], Value>(
  inputs: (app: AppWindow) => Inputs,
  compute: (...inputs: Inputs) => Value,
): Derived<Value> => ({ inputs, compute: compute as Derived<Value>['compute'] });

export interface Store
  extends Pick<AppWindow, 'get' | 'set' | 'quietly' | 'catchUp' | 'renew' | 'subscribe' | 'follow'> {
  /** Lets go of derived values that nobody follows: each holds all that it was worked out from, such as a closed file. */
  forgetUnfollowed(): void;
}

type Seen = ReadonlySet<Readable<unknown>>;

/** Holds the state of the window that `owner` gives. */
export function createStore(owner: () => AppWindow): Store {
  const values = new Map<Slice<unknown>, unknown>();
  const computed = new Map<
    Derived<unknown>,
    { version: number; inputs: readonly unknown[]; value: unknown; seen: Seen }
  >();
  /** What each follower has read last. */
  const followed = new Set<{ seen: Seen }>();
  /** Without a slice, all of them may have changed. */
  const changed = new Signal<[slice?: Slice<unknown>]>();
  /** What was changed `quietly`, until its followers are told. */
  const untold = new Set<Slice<unknown>>();
  let isQuiet = false;
  let version = 0;
  /** What is being read now. */
  let reading: Set<Readable<unknown>> | undefined;

  function tell(slice: Slice<unknown>) {
    untold.delete(slice);
    changed.emit(slice);
  }

  function seenBy(read: () => unknown): Seen {
    const outer = reading;
    const own = new Set<Readable<unknown>>();
    reading = own;
    try {
      read();
    } finally {
      reading = outer;
    }
    return own;
  }

  function getDerived(derived: Derived<unknown>) {
    let last = computed.get(derived);
    if (last?.version !== version) {
      let inputs: readonly unknown[] = [];
      const seen = seenBy(() => {
        inputs = derived.inputs(owner());
      });
      const stands = last && inputs.every((input, index) => Object.is(input, last?.inputs[index]));
      const value = stands ? last?.value : derived.compute(...inputs);
      last = { version, inputs, value, seen };
      computed.set(derived, last);
    }
    if (reading) for (const readable of [derived, ...last.seen]) reading.add(readable);
    return last.value;
  }

  function get<Value>(readable: Readable<Value>) {
    if ('compute' in readable) return getDerived(readable) as Value;
    reading?.add(readable);
    if (!values.has(readable)) values.set(readable, readable.load());
    return values.get(readable) as Value;
  }

  return {
    get,
    set(slice, change) {
      const before = get(slice);
      if (Object.entries(change).every(([key, value]) => Object.is(value, before[key as keyof typeof before]))) return;
      const after = { ...before, ...change };
      values.set(slice, after);
      version++;
      slice.save?.(after, change);
      if (isQuiet) untold.add(slice);
      else tell(slice);
    },
    quietly(change) {
      const before = isQuiet;
      isQuiet = true;
      try {
        change();
      } finally {
        isQuiet = before;
      }
    },
    catchUp() {
      for (const slice of untold) tell(slice);
    },
    renew() {
      for (const slice of values.keys()) if (slice.save) values.set(slice, slice.load());
      version++;
      changed.emit();
    },
    subscribe: listener => changed.on(guarded(() => listener())),
    follow(read, listener) {
      const follower = { seen: seenBy(read) };
      followed.add(follower);
      const stop = changed.on(
        guarded(slice => {
          if (slice && !follower.seen.has(slice)) return;
          follower.seen = seenBy(read);
          listener();
        }),
      );
      return () => {
        followed.delete(follower);
        stop();
      };
    },
    forgetUnfollowed() {
      const kept = new Set(Array.from(followed, ({ seen }) => [...seen]).flat());
      for (const derived of computed.keys()) if (!kept.has(derived)) computed.delete(derived);
    },
  };
}

/** What `start` starts runs for as long as the selected part is there and stays the same. */
export function during<Value, Part>(
  app: AppWindow,
  readable: Readable<Value>,
  select: (value: Value) => Part | null | false,
  start: (part: Part, signal: AbortSignal) => void,
) {
  let running: AbortController | undefined;
  const stop = watch(app, readable, select, part => {
    running?.abort();
    running = new AbortController();
    if (part) start(part, running.signal);
  });
  return () => {
    stop();
    running?.abort();
  };
}

/** Waits until what `select` takes from the state is true. */
export const until = <Value>(app: AppWindow, readable: Readable<Value>, select: (value: Value) => boolean) =>
  new Promise<void>(resolve => {
    const stop = watch(app, readable, select, isTrue => {
      if (!isTrue) return;
      resolve();
      queueMicrotask(() => stop());
    });
  });

/** Calls the listener now, and whenever what `select` takes from the state is another. */
export function watch<Value, Part>(
  app: AppWindow,
  readable: Readable<Value>,
  select: (value: Value) => Part,
  listener: (part: Part) => void,
) {
  let last = select(app.get(readable));
  const stop = app.follow(
    () => app.get(readable),
    () => {
      const part = select(app.get(readable));
      if (Object.is(part, last)) return;
      last = part;
      listener(part);
    },
  );
  listener(last);
  return stop;
}
