import { expect, test } from 'vitest';
import { programOutput } from './programOutput';

test.runIf(process.platform !== 'win32')('a program of the system answers, or fails', async () => {
  expect(await programOutput('/bin/sh', ['-c', 'cat; echo $0', 'b'], 'é\n')).toBe('é\nb\n');
  await expect(programOutput('/bin/sh', ['-c', 'exit 3'])).rejects.toThrow('/bin/sh: 3');
  await expect(programOutput('/absent', [])).rejects.toThrow('/absent: ENOENT');
});
