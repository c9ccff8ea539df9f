import { beforeEach, expect, test, vi } from 'vitest';
import { playPlatform } from '../../../../test/playPlatform';
import { BUILTIN_PROFILES } from '../../../core/creationProfiles/builtinProfiles';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { finishCreatedPdf } from './finishCreatedPdf';

const processPdf = vi.hoisted(() => vi.fn());
vi.mock('./processPdf', () => ({ processPdf }));
beforeEach(() => void processPdf.mockReset());

const [standard] = BUILTIN_PROFILES;
const own: CreationProfile = { ...standard, id: 'perso-1', grayscale: true };
const security = {
  algorithm: 'AES-256',
  permissions: ALL_PERMISSIONS,
  userPasswordEnc: 'x',
  ownerPasswordEnc: '',
} as const;
const created = { name: 'Notes.pdf', bytes: new Uint8Array(3) };

function finish(profile: CreationProfile, signal = new AbortController().signal) {
  return finishCreatedPdf(playPlatform().platform, created, profile, { signal, onStep() {} });
}

test('« Standard » gives the same bytes, and does nothing', async () => {
  expect((await finish(standard)).bytes).toBe(created.bytes);
  expect(processPdf).not.toHaveBeenCalled();
});

test('what a profile can’t finish is kept as it was made, unless it was to be protected', async () => {
  processPdf.mockRejectedValue(new Error('disque plein'));
  expect(await finish(own)).toEqual({ bytes: created.bytes, missing: [], failure: 'disque plein' });
  await expect(finish({ ...own, security })).rejects.toThrow('disque plein');
  await expect(finish(own, AbortSignal.abort())).rejects.toThrow('disque plein');
});
