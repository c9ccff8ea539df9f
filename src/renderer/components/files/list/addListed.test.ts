import { expect, test } from 'vitest';
import { MOST_LISTED } from '../../../../bridge/folders';
import type { AppWindow } from '../../../window/appWindow';
import { takeDropped } from './addListed';

test('whoever drops a folder with more files than are listed is told that some are missing', async () => {
  const listFolder = async (folder: string) =>
    Array.from({ length: folder === '/Archives' ? MOST_LISTED : 2 }, (_, at) => ({
      name: `${at}.pdf`,
      location: `${folder}/${at}.pdf`,
    }));
  const platform = { pathOfDropped: ({ name }: File) => `/${name}`, batch: { listFolder } };
  const drop = (...names: string[]) =>
    takeDropped(
      { platform } as unknown as AppWindow,
      names.map(name => new File([], name)),
      ['pdf'],
    );
  expect(await drop('Courrier')).toMatchObject({ files: { length: 2 }, message: '' });
  expect((await drop('Archives', 'Courrier')).message).toBe(
    `Seuls les ${MOST_LISTED} premiers fichiers de ce dossier ont été ajoutés.`,
  );
});
