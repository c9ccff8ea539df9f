import type { Environment } from 'vitest/runtime';

type End = () => unknown;

declare global {
  /** Takes what ends the things that all journeys of a process share. */
  var atProcessEnd: (end: End) => void;
}

/** Files of journeys follow each other in a process, which ends what they have shared. */
export default {
  name: 'journeys',
  viteEnvironment: 'ssr',
  setup() {
    const ends: End[] = [];
    globalThis.atProcessEnd = end => void ends.unshift(end);
    return {
      async teardown() {
        for (const end of ends) await end();
      },
    };
  },
} satisfies Environment;
