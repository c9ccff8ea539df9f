import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { SignatureLook } from '../../../../core/signing/looks';
import { DEFAULT_SIGNATURE_LOOK } from '../../../../core/signing/request';
import { LookEditorDialog } from './LookEditorDialog';

const named = (name: string): SignatureLook => ({ id: name, name, look: DEFAULT_SIGNATURE_LOOK, logo: 'iVBORw0KGgo=' });

function play(...looks: SignatureLook[]) {
  const onClose = vi.fn<(looks: SignatureLook[], picked?: string) => void>();
  const sample = { name: 'Łukasz Rivière', date: new Date(2026, 2, 21, 9, 5), reason: 'Accord' };
  const host = draw(playWindow().app, <LookEditorDialog looks={looks} sample={sample} onClose={onClose} />);
  const press = async (label: string) => {
    const found = Array.from(host.querySelectorAll<HTMLElement>('button, label')).find(
      ({ textContent }) => textContent === label,
    );
    expect(found, label).toBeDefined();
    found?.click();
    await new Promise(resolve => setTimeout(resolve));
  };
  return { host, onClose, press };
}

test('a look is copied with all it has, changed and used', async () => {
  const { host, onClose, press } = play(named('Officiel'), named('officiel (copie)'));
  await press('Reproduire');
  await press('Date');
  expect(host.querySelector('svg[role=img]')?.getAttribute('aria-label')).toBe(
    'Signé numériquement par\nŁukasz Rivière\nMotif : Accord',
  );
  await press('Utiliser cette apparence');
  const [looks, picked] = onClose.mock.calls[0] ?? [];
  const copy = { ...named('Officiel (copie 2)'), id: picked, look: { ...DEFAULT_SIGNATURE_LOOK, date: false } };
  expect(looks).toEqual([named('Officiel'), named('officiel (copie)'), copy]);
});

test('without looks there is nothing to use, and one without a name gets one', async () => {
  const { host, onClose, press } = play({ ...named('a'), name: ' ' });
  await press('Supprimer');
  expect(host.querySelectorAll('input, svg[role=img]')).toHaveLength(0);
  expect(host.textContent).toContain('Aucune apparence enregistrée');
  await press('Fermer');
  expect(onClose).toHaveBeenLastCalledWith([], undefined);

  const other = play({ ...named('a'), name: ' ' });
  await other.press('Utiliser cette apparence');
  expect(other.onClose).toHaveBeenLastCalledWith([{ ...named('a'), name: 'Apparence 1' }], 'a');
});
