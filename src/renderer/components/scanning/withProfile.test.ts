import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import type { finishCreatedPdf } from '../../pdf/batch/finishCreatedPdf';
import { setSessionProfile } from '../../state/creationProfiles/nextProfile';
import type { ActionWindow } from '../../window/appWindow';
import { lasting } from '../files/incoming/finishCreated';
import { withProfile } from './withProfile';

const finish = vi.hoisted(() => vi.fn<typeof finishCreatedPdf>());
vi.mock('../../pdf/batch/finishCreatedPdf', () => ({ finishCreatedPdf: finish }));

test('a scan that can’t be protected is kept: the user tries again, or opens it as it is', async () => {
  setSessionProfile('confidential');
  const app = lasting({} as ActionWindow) as ActionWindow;
  const scan = { name: 'Numérisation.pdf', bytes: handmade('A'), unsaved: true };
  const troubles: string[] = [];
  finish.mockRejectedValueOnce(new Error('trousseau verrouillé.'));
  finish.mockResolvedValueOnce({ bytes: handmade('B'), missing: [], password: 'clé' });
  const finished = withProfile(app, scan, troubles);
  await answer('trousseau verrouillé.', 'Réessayer');
  expect([(await finished).password, troubles]).toEqual(['clé', []]);

  finish.mockRejectedValue(new Error('trousseau verrouillé.'));
  const open = withProfile(app, scan, troubles);
  await answer('trousseau verrouillé.', 'Ouvrir sans protection');
  expect(await open).toBe(scan);
  expect(troubles).toEqual([expect.stringContaining('sans sa protection')]);
});
