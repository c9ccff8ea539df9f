import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { CertificateInfo } from '../../../../core/signing/request';
import { loadIdentities } from '../../../state/signing/identityFiles';
import { SignerDialog } from './SignerDialog';

test('who signs documents to come gives his file for this once, and finds what he said before', async () => {
  localStorage.setItem('ostrel.horodatage.serveurs', JSON.stringify({ servers: [], enabled: false }));
  const bytes = new Uint8Array([1, 2]);
  const readCertificate = vi.fn(async (_file: unknown, password: string) =>
    password === 'clé' ? ({ name: 'Maire' } as CertificateInfo) : Promise.reject(new Error('Mot de passe incorrect')),
  );
  const { app } = playWindow([], {
    windowsCertificates: async () => null,
    openFiles: async () => [{ name: 'maire.pfx', path: '/maire.pfx', bytes }],
    readCertificate,
  });
  const onApply = vi.fn();
  const dialog = draw(
    app,
    <SignerDialog value={{ reason: 'Visa', certify: 2 }} onApply={onApply} onClose={() => {}} />,
  );
  await vi.waitFor(() => expect(dialog.textContent).toContain('Aucun fichier choisi'));
  expect(dialog.textContent).not.toMatch(/Apparence|Garder le mot de passe/);
  await answer('Aucun fichier choisi', 'Choisir le fichier…');
  const password = await vi.waitFor(() => {
    const field = dialog.querySelector<HTMLInputElement>('[type=password]');
    return field ?? Promise.reject(new Error('no password is asked for'));
  });
  await answer('maire.pfx', 'Utiliser ce certificat');
  await vi.waitFor(() => expect(dialog.textContent).toContain('Mot de passe incorrect'));
  await type(password, 'clé');
  readCertificate.mockClear();
  // What the certificate says would push the button away before the click is done.
  const button = dialog.querySelector('.dialog-footer button');
  password.dispatchEvent(new FocusEvent('focusout', { bubbles: true, relatedTarget: button }));
  expect(readCertificate).not.toHaveBeenCalled();
  await answer('maire.pfx', 'Utiliser ce certificat');
  await vi.waitFor(() => expect(onApply).toHaveBeenCalled());
  expect(onApply.mock.calls).toEqual([
    [expect.objectContaining({ p12: bytes, password: 'clé', reason: 'Visa', certify: 2 })],
  ]);
  expect(loadIdentities()).toEqual([]);
});
