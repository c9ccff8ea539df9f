import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { writeStoredJson } from '../storage/storage';

/** As another tab has it. */
async function openTab() {
  vi.resetModules();
  return import('./stampLibrary');
}
const stamp = (id: string): CustomStamp => ({ id, label: id, color: [0, 0, 1] });
const ids = (stamps: readonly CustomStamp[]) => stamps.map(({ id }) => id);

test('stamps of earlier versions move once; what two tabs add at the same time is all kept, and both know it', async () => {
  writeStoredJson('quorvin-pdf.tampons', [stamp('old'), { id: 'damaged' }, null]);
  const [here, there] = [await openTab(), await openTab()];
  expect([here.knownStamps(), there.knownStamps()]).toEqual([[], []]);
  await Promise.all([
    here.changeStamps(stamps => [...stamps, stamp('here')]),
    there.changeStamps(stamps => [...stamps, stamp('there')]),
  ]);

  expect(ids(await here.loadStampLibrary()).toSorted()).toEqual(['here', 'old', 'there']);
  await vi.waitFor(async () => {
    const kept = await here.loadStampLibrary();
    expect([here.knownStamps(), there.knownStamps()]).toEqual([kept, kept]);
  });
  expect(localStorage.getItem('quorvin-pdf.tampons')).toBeNull();

  await here.changeStamps(() => []);
  writeStoredJson('quorvin-pdf.tampons', [stamp('old')]);
  expect(await there.loadStampLibrary()).toEqual([]);
});

test('a change that fails is told and leaves all as it was; without the database, the old list is there', async () => {
  const { changeStamps, loadStampLibrary } = await openTab();
  await changeStamps(() => [stamp('kept')]);
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await expect(changeStamps(() => [])).rejects.toThrow('Tampons non enregistrés : plus de place sur le disque');
  full.mockRestore();
  expect(ids(await loadStampLibrary())).toEqual(['kept']);

  writeStoredJson('quorvin-pdf.tampons', [stamp('old')]);
  vi.stubGlobal('indexedDB', undefined);
  expect(ids(await loadStampLibrary())).toEqual(['old']);
});
