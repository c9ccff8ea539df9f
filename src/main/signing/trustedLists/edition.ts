/** What tells an old copy of a list from the present one. */
export interface Edition {
  country: string;
  number: number;
  /** When the next one is due, in milliseconds since 1970. */
  nextUpdate: number;
}

const LATE_MS = 90 * 86_400_000;

/** Some states are weeks late with their next list. One that is much later is a copy from before. */
export const isLapsed = ({ nextUpdate }: Edition) => nextUpdate + LATE_MS < Date.now();
