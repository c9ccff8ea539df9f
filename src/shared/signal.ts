/** Removes what it was returned for: a listener, a timer, a service. */
export type Off = () => void;
export type Event<Values extends unknown[] = []> = (listener: (...values: Values) => void) => Off;

/** One stop for several, in the reverse order of their start. */
export const allOff =
  (...stops: (Off | undefined)[]): Off =>
  () => {
    for (const stop of stops.toReversed()) stop?.();
  };

/** The sending end of an event: its owner keeps the signal and shows `on` to others. */
export class Signal<Values extends unknown[] = []> {
  readonly #listeners = new Set<{ run: (...values: Values) => void }>();

  readonly on: Event<Values> = run => {
    const entry = { run };
    this.#listeners.add(entry);
    return () => void this.#listeners.delete(entry);
  };

  emit(...values: Values) {
    for (const entry of [...this.#listeners]) entry.run(...values);
  }
}
