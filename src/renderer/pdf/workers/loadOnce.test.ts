import { expect, test } from 'vitest';
import { loadOnce } from './loadOnce';

test('A module is loaded once, and tried again after a failure', async () => {
  const answers = [Promise.reject(new Error('gone')), Promise.resolve('module')];
  const load = loadOnce(async () => answers.shift());
  await expect(load()).rejects.toThrow('gone');
  expect(await Promise.all([load(), load()])).toEqual(['module', 'module']);
  expect(await load()).toBe('module');
});
