import { expect, test } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import type { DocumentFile } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { busy, setStatus } from '../frame/status';
import { answerPassword, askPassword, passwordState } from './passwordPrompt';

/** Each file's name is its password. */
const open = (app: AppWindow, files: readonly DocumentFile[]) =>
  app.run('ouverture', async app => {
    const fileIndex = files.findIndex(({ name, password }) => password !== name);
    if (fileIndex < 0) return setStatus(app, 'Ouvert.');
    const error = Object.assign(files[fileIndex]?.bytes.length ? new PasswordError() : new Error('vide'), {
      fileIndex,
    });
    if (!askPassword(app, error, files, completed => open(app, completed))) throw error;
  });

async function answers(files: DocumentFile[], ...passwords: (string | null)[]) {
  const { app, said } = playWindow();
  const asked: string[] = [];
  await open(app, files);
  for (const password of passwords) {
    const { prompt } = app.get(passwordState);
    asked.push(`${prompt?.index}${prompt?.retry ? ' again' : ''}`);
    answerPassword(app, password);
    await expect.poll(() => app.get(busy)).toBe(false);
  }
  expect(app.get(passwordState).prompt).toBeNull();
  return [...asked, said()];
}

const file = (name: string, size = 1) => ({ name, bytes: new Uint8Array(size) });

test('each protected file is asked for in turn, until its password is right or the user gives up', async () => {
  expect(await answers([file('a'), file('b')], '', 'a', 'b')).toEqual(['0', '0 again', '1', 'Ouvert.']);
  expect(await answers([file('a')], null)).toEqual(['0', '']);
  expect(await answers([file('a'), file('b', 0)], 'a')).toEqual(['0', 'Erreur (ouverture) : vide']);
});
