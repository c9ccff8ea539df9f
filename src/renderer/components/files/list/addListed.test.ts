import { expect, test } from 'vitest';
import { MOST_LISTED } from '../../../../bridge/folders';
import { passes } from '../../../../shared/extensions';
import type { AppWindow } from '../../../window/appWindow';
import { takeDropped } from './addListed';

test('whoever drops a folder is told what of it is missing', async () => {
  const listTree = async (folder: string) => ({
    files: Array.from({ length: folder === '/Archives' ? MOST_LISTED : folder === '/Fermé' ? 0 : 2 }, (_, at) => ({
      name: `${at}.pdf`,
      location: `${folder}/${at}.pdf`,
    })),
    unread: folder === '/Fermé' ? [folder] : folder === '/Mairie' ? ['/Mairie/Paie'] : [],
  });
  const platform = { pathOfDropped: ({ name }: File) => `/${name}`, batch: { listTree } };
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
  expect(await drop('Mairie', 'Fermé')).toMatchObject({
    files: { length: 2 },
    message: '2 dossiers laissés de côté, faute de pouvoir les lire : Paie, Fermé.',
  });
});

test('what a folder holds besides is left out by name, where letters are taken', async () => {
  const inFolder = ['Avis.eml', 'Lettre.docx', 'Réponse.MSG', 'Bail.wpd'];
  const listTree = async (_folder: string, extensions: string[]) => ({
    files: inFolder.filter(name => passes(name, { extensions })).map(name => ({ name, location: `/${name}` })),
    unread: [],
  });
  const platform = { pathOfDropped: () => '/Courrier', batch: { listTree } };
  const drop = (...extensions: string[]) =>
    takeDropped({ platform } as unknown as AppWindow, [new File([], 'Courrier')], extensions);
  expect(await drop('pdf', 'docx')).toMatchObject({
    files: [{ name: 'Lettre.docx' }],
    message:
      '2 e-mails laissés de côté, à convertir d’abord en PDF : Avis.eml, Réponse.MSG. 1 fichier laissé de côté, d’un type qui n’est pas pris en charge : Bail.wpd.',
  });
  expect(await drop('docx', 'eml', 'msg', 'wpd')).toMatchObject({ files: { length: 4 }, message: '' });
});
