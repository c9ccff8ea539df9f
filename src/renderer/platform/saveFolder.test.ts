import { beforeEach, expect, test, vi } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';
import { loadSaveFolder, saveSaveFolder, setDocumentFolder, setNextOpenFolder, suggestedSavePath } from './saveFolder';

beforeEach(() => {
  localStorage.clear();
  setDocumentFolder(undefined);
});

test.each([
  [{ mode: 'windows', folder: 'D:\\Actes' }, 'C:\\a.pdf', 'plan.pdf'],
  [{ mode: 'fixed', folder: 'D:\\Actes\\' }, undefined, 'D:\\Actes\\plan.pdf'],
  [{ mode: 'fixed', folder: '/actes' }, undefined, '/actes/plan.pdf'],
  [{ mode: 'document', folder: 'D:\\Actes' }, 'C:\\Docs\\a.pdf', 'C:\\Docs\\plan.pdf'],
  [{ mode: 'document', folder: '' }, 'E:\\a.pdf', 'E:\\plan.pdf'],
  [{ mode: 'document', folder: '' }, '/a.pdf', '/plan.pdf'],
  [{ mode: 'document', folder: '' }, undefined, 'plan.pdf'],
] as const)('with %j and the document %s a copy goes to %s', (choice, location, expected) => {
  saveSaveFolder(choice);
  setDocumentFolder(location);
  expect(suggestedSavePath('plan.pdf')).toBe(expected);
  expect(suggestedSavePath('\\\\ailleurs\\x\\plan.pdf')).toBe(expected);
});

test.each(['{"mode":"fixed"}', '{"mode":"fixed","folder":7}', '{"mode":"other"}', 'null', 'fixed'])(
  'without a usable choice, as in %s, the document decides',
  stored => {
    localStorage.setItem('ostrel.dossierEnregistrement', stored);
    expect(loadSaveFolder()).toEqual({ mode: 'document', folder: '' });
  },
);

test('a folder given for the next dialog serves once, even when that is cancelled', async () => {
  const openPdfs = vi.fn(async () => []);
  const { platform } = playPlatform({ openPdfs });
  saveSaveFolder({ mode: 'document', folder: '' });
  setDocumentFolder('E:\\a.pdf');
  setNextOpenFolder('D:\\Actes');
  await platform.pickPdfs('Ouvrir', true);
  await platform.pickPdfs('Ouvrir', true);
  expect(openPdfs.mock.calls).toEqual([
    ['Ouvrir', true, 'D:\\Actes'],
    ['Ouvrir', true, 'E:\\'],
  ]);
});
