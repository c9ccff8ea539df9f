import { expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { copiedFileMembers } from '../../bridge/copiedFiles';
import { serve } from '../shell/serve';
import { createCopiedFiles } from './copiedFiles';

test('the files of copied comments outlive their tab, and end with the next copy', async () => {
  const shell = new FakeShell();
  serve(shell, copiedFileMembers, createCopiedFiles());
  const [from, to] = [shell.createView(), shell.createView()];
  const bytes = Uint8Array.of(1, 2, 3);
  await shell.ask(from, 'copiedFilesAre', ['a']);
  const early = shell.ask(to, 'copiedFileGet', 'a');
  await shell.ask(from, 'copiedFilePut', 'a', bytes);
  from.close();
  expect([await early, await shell.ask(to, 'copiedFileGet', 'a')]).toEqual([bytes, bytes]);
  await shell.ask(to, 'copiedFilesAre', []);
  expect(await shell.ask(to, 'copiedFileGet', 'a')).toBeNull();
});
