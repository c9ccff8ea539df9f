import type { Reporter, TestCase } from 'vitest/node';

const EVERY_MS = 60_000;

/** Says each minute how far the run is, where no terminal shows it, and which tests passed only when tried again. */
export function progress(): Reporter {
  let done = 0;
  const triedAgain: TestCase[] = [];
  let telling: NodeJS.Timeout | undefined;
  return {
    onTestRunStart(files) {
      telling = setInterval(() => console.log(`${done} of ${files.length} files are tested.`), EVERY_MS);
    },
    onTestModuleEnd: () => void done++,
    onTestCaseResult: test => void (test.diagnostic()?.flaky && triedAgain.push(test)),
    onTestRunEnd() {
      clearInterval(telling);
      for (const test of triedAgain) {
        console.log(`Passed at the second try, look for its cause: ${test.module.relativeModuleId} > ${test.fullName}`);
        for (const { stack, message } of test.result().errors ?? []) console.log(stack ?? message);
      }
    },
  };
}
