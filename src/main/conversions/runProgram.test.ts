import { expect, test } from 'vitest';
import { runProgram } from './runProgram';

test.runIf(process.platform === 'linux')(
  'programs that convert give way to the pages, with all that they start',
  async () => {
    const isBehind =
      '[ $(nice) -ge 10 ] && { [ ! -e /proc/self/autogroup ] || grep -q "nice 10$" /proc/self/autogroup; }';
    const run = () =>
      runProgram('/bin/sh', ['-c', `until sh -c '${isBehind}'; do sleep 0.05; done; echo behind`], {
        signal: new AbortController().signal,
      });
    expect(await Promise.all([run(), run()])).toEqual(['behind\n', 'behind\n']);
  },
);
