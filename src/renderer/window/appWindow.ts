import type { Event, Off } from '../../shared/signal';
import type { CommandId } from '../commands';
import type { Platform } from '../platform/platform';
import type { DocumentStore } from '../state/document/documentStore';
import type { Progress } from '../state/frame/status';
import type { Readable, Slice } from './slices';

/** The window of one document tab, as features see it. New behaviour is a function that takes it, not a new member. */
export interface AppWindow {
  readonly platform: Platform;
  /** Opens, changes and builds the document, which is read from `documentState`. */
  readonly doc: DocumentStore;

  get<Value>(readable: Readable<Value>): Value;
  set<Value extends object>(slice: Slice<Value>, change: Partial<NoInfer<Value>>): void;
  /**
   * What `change` sets is there at once, but those who follow it are told by `catchUp`: of many changes together. For what
   * nobody would see sooner.
   */
  quietly(change: () => void): void;
  catchUp(): void;
  /** Reads what is kept from one start to the next again: other tabs may have changed it. */
  renew(): void;
  /** After every change of any slice. `watch` and `useSlice` follow one thing. */
  readonly subscribe: Event;
  /** After every change of what `read` reads. Hundreds of components do so: a letter that is typed concerns few of them. */
  follow(read: () => unknown, listener: () => void): Off;

  enabled(id: CommandId): boolean;
  /** Runs a command, wherever it was asked for; or says why not. */
  command(id: CommandId): void;

  /**
   * Does long work: the window is busy meanwhile, and the status bar tells of progress, cancel and failure. It answers
   * whether the action came to its end.
   *
   * The action gets a window of its own, to hand to all that it calls. A `run` of that one is a part of the action: it
   * passes its failure on instead of reporting it, so that what follows it does not happen.
   */
  run(label: string, action: (app: ActionWindow) => Promise<unknown>, manner?: ActionManner): Promise<boolean>;
}

export interface ActionManner {
  /**
   * Most actions of this kind are done at once. Until one has taken a second from its first step, its progress is not
   * shown, and a cancel leaves it alone: Escape right after Ctrl+S is meant for something else.
   */
  isQuick?: boolean;
  /** Commands that are asked for meanwhile follow it, instead of being refused. So it is with quick ones. */
  isBrief?: boolean;
}

export interface ActionWindow extends AppWindow {
  /** Gives a function to call before each unit of work, counted from 0. It throws once the user has cancelled. */
  track(label: Progress['label']): (done: number, total: number) => void;
  /** Aborted when the user cancels. */
  readonly signal: AbortSignal;
}
