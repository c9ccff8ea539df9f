import { Signal } from '../../shared/signal';

/** Passes something from one page to others, whoever comes first. */
export class Handover<Thing> {
  thing: Thing | null = null;
  readonly #given = new Signal<[thing: Thing]>();

  give(thing: Thing) {
    this.thing = thing;
    this.#given.emit(thing);
  }

  /** Null when nothing comes in time. */
  take(limitMs: number, signal: AbortSignal): Promise<Thing | null> {
    if (this.thing !== null) return Promise.resolve(this.thing);
    return new Promise(resolve => {
      const end = (thing: Thing | null) => {
        clearTimeout(late);
        off();
        resolve(thing);
      };
      const off = this.#given.on(end);
      const late = setTimeout(end, limitMs, null).unref();
      signal.addEventListener('abort', () => end(null));
    });
  }
}
