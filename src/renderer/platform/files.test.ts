import { expect, test } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';

test('of a drop the files of known types are taken, with their path if they have one', async () => {
  const { platform, files } = playPlatform({
    pathForFile: file => ((file as File).name === 'PLAN.JPG' ? 'C:\\PLAN.JPG' : ''),
  });
  const dropped = ['PLAN.JPG', 'notes.md', 'pdf', 'acte.pdf'].map(name => new File(['%'], name));
  const bytes = new Uint8Array([37]);
  files.set('C:\\PLAN.JPG', bytes);
  expect(await platform.filesFromDrop(dropped)).toMatchObject([
    { name: 'PLAN.JPG', bytes, location: 'C:\\PLAN.JPG' },
    { name: 'acte.pdf', bytes },
  ]);

  const folder = new File([], 'dossier.pdf');
  folder.arrayBuffer = () => Promise.reject(new DOMException('A requested file could not be found.', 'NotFoundError'));
  await expect(platform.filesFromDrop([folder])).rejects.toThrow('« dossier.pdf » ne peut pas être lu');
});
