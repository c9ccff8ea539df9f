import { test } from 'vitest';

const notOnWindows = test.skipIf(process.platform === 'win32');

/** Tests that one system or the other skips, each by what it lacks. */
export const testWith = {
  /** Who may read a file. */
  fileModes: notOnWindows,
  /** Links, pipes and devices among the files. */
  links: notOnWindows,
  /** A browser that finds the core's files: `npm run windows` gives one of Linux. */
  localPages: test.skipIf(process.env.LINUX_PROGRAMS),
  /** Windows' own services: `npm run windows -- test` has them. */
  windows: test.runIf(process.platform === 'win32'),
  /** Scripts that stand for other programs. */
  scripts: notOnWindows,
};
