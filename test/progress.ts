import type { Reporter } from 'vitest/node';

const EVERY_MS = 60_000;

/** Says each minute how far the run is, where no terminal shows it. */
export function progress(): Reporter {
  let done = 0;
  let telling: NodeJS.Timeout | undefined;
  return {
    onTestRunStart(files) {
      telling = setInterval(() => console.log(`${done} of ${files.length} files are tested.`), EVERY_MS);
    },
    onTestModuleEnd: () => void done++,
    onTestRunEnd: () => clearInterval(telling),
  };
}
