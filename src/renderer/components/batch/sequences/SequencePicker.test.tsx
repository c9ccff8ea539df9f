import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { type BatchChoices, DEFAULT_SEQUENCE } from '../../../../core/batch/sequence';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { keepSequence } from '../../../state/batch/sequences';
import { SequencePicker } from './SequencePicker';

const NONE: BatchChoices = { settings: DEFAULT_SEQUENCE, security: null, signature: null };

test('a sequence brings back what was chosen, and says what it can’t bring', async () => {
  const security = { userPassword: 'clé', ownerPassword: '', permissions: ALL_PERMISSIONS };
  await keepSequence('Courrier', {
    ...NONE,
    settings: { ...DEFAULT_SEQUENCE, web: true, profileId: 'gone' },
    security,
  });
  const present = { ...NONE, settings: { ...DEFAULT_SEQUENCE, folder: '/out' } };
  const onPick = vi.fn();
  const host = draw(playWindow().app, <SequencePicker value={present} onPick={onPick} />);
  await vi.waitFor(() => expect(host.textContent).toContain('Courrier'));
  const list = host.querySelector('select') as HTMLSelectElement;
  list.selectedIndex = 1;
  list.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => expect(host.querySelector('[role=status]')).not.toBeNull());
  expect(onPick.mock.lastCall?.[0]).toEqual({
    ...NONE,
    settings: { ...DEFAULT_SEQUENCE, web: true, folder: '/out' },
  });
  const note = host.querySelector('[role=status]')?.textContent;
  expect(note).toContain('redonnez le mot de passe (Protéger par mot de passe)');
  expect(note).toContain('Son profil de création n’existe plus.');
});
