import { test } from 'vitest';

const notOnWindows = test.skipIf(process.platform === 'win32');

/** Tests that Windows skips, each by what it lacks. */
export const testWith = {
  /** Who may read a file. */
  fileModes: notOnWindows,
  /** Links, pipes and devices among the files. */
  links: notOnWindows,
  /** A browser that finds the core's files: `npm run windows` gives one of Linux. */
  localPages: test.skipIf(process.env.LINUX_PROGRAMS),
  /** Scripts that stand for other programs. */
  scripts: notOnWindows,
};
