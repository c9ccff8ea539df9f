/*
 * Checks that a sequence kept by one tab can be read by another, large letterhead included, and
 * that a refused write is reported and leaves the stored list as it was. Each tab is a fresh copy
 * of the module over the same in-memory database.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { type BatchChoices, DEFAULT_SEQUENCE } from '../../../core/batch/sequence';
import { ALL_PAGES } from '../../../core/decorations/pageRange';
import { writeStoredJson } from '../storage/storage';

/** As another tab has it. */
async function openTab() {
  // Without this reset the second import would return the module already loaded, with whatever it
  // holds in memory, and prove nothing about storage.
  vi.resetModules();
  return import('./sequences');
}

const bytes = new Uint8Array(1e7).fill(7);
const letterhead = { name: 'lettre.pdf', bytes, pageCount: 1, pageIndex: 0, pageByPage: false };
const choices: BatchChoices = {
  settings: { ...DEFAULT_SEQUENCE, overlay: { ...letterhead, range: ALL_PAGES, behind: true } },
  security: null,
  signature: null,
};

test('a sequence is there in other tabs with its letterhead, beside those of earlier versions; a full disk is told', async () => {
  writeStoredJson('ostrel.lots.sequences', [{ id: 'seq-1', name: 'Ancienne', settings: { web: true } }]);
  const here = await openTab();
  await here.keepSequence('Courrier', choices);
  const there = await openTab();
  const [old, kept, ...others] = await there.batchSequences.load();
  expect([old?.name, old?.settings.web, kept?.name, others]).toEqual(['Ancienne', true, 'Courrier', []]);
  expect(kept?.settings.overlay).toMatchObject({ name: 'lettre.pdf', behind: true });
  expect(Buffer.compare(kept?.settings.overlay?.bytes as Uint8Array, bytes)).toBe(0);

  // Only writing fails here, so the list can still be read afterwards and must show the two
  // earlier names.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await expect(there.keepSequence('Autre', choices)).rejects.toThrow('Séquences non enregistrées : plus de place');
  full.mockRestore();
  expect((await here.batchSequences.load()).map(({ name }) => name)).toEqual(['Ancienne', 'Courrier']);
});
