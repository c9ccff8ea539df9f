import { expect, test } from 'vitest';
import { passes } from '../../../../shared/extensions';
import type { AppWindow } from '../../../window/appWindow';
import { pickFolder } from './addFrom';

test('whoever combines a folder is told of the files that can’t be taken', async () => {
  const names = ['Annexe.pdf', 'Façade.jpg', 'Plan.dwg'];
  const listFolder = async (_: string, extensions: string[]) =>
    names
      .filter(name => extensions.includes('*') || passes(name, { extensions }))
      .map(name => ({ name, location: `/${name}` }));
  const platform = { batch: { pickFolder: async () => '/Dossier', listFolder } };
  expect(await pickFolder({ platform } as unknown as AppWindow, false)).toMatchObject({
    files: [{ name: 'Annexe.pdf' }, { name: 'Façade.jpg' }],
    message: '1 fichier laissé de côté, d’un type qui n’est pas pris en charge : Plan.dwg.',
  });
});
