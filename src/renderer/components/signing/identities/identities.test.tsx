import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { ApprovedIdentity } from '../../../../core/signing/report';
import type { EutlStatus } from '../../../../core/signing/trustedLists';
import { IdentitiesDialog } from './IdentitiesDialog';

const identity = (name: string): ApprovedIdentity => ({
  fingerprint: name,
  name,
  organization: '',
  email: '',
  issuer: '',
  serialNumber: '01',
  validFrom: '2024-01-01T00:00:00.000Z',
  validTo: '2034-01-01T00:00:00.000Z',
  root: false,
  addedAt: '2026-01-01T00:00:00.000Z',
  der: 'AAEC',
});

const NO_LISTS: EutlStatus = { updatedAt: null, auto: true, count: 0, countries: 0, failed: [], canCheck: true };

test('identities are added, handed on and removed, and what fails is said', async () => {
  let list: ApprovedIdentity[] = [];
  const publicCertificate = vi.fn(async () => ({ der: Uint8Array.of(3), name: 'Moi' }));
  const { app, files, picks } = playWindow([], {
    windowsCertificates: async () => null,
    openFiles: async () => ['anne.cer', 'texte.cer'].map(name => ({ path: `/${name}`, name, bytes: Uint8Array.of(1) })),
    trustList: async () => list,
    async trustAdd() {
      if (list.length) throw new Error('Aucun certificat reconnu');
      list = [identity('Anne: Martin')];
      return 1;
    },
    async trustRemove(fingerprint) {
      list = list.filter(one => one.fingerprint !== fingerprint);
    },
    mailCertificate: async () => 'unavailable',
    publicCertificate,
    eutlStatus: async () => NO_LISTS,
  });
  const dialog = draw(app, <IdentitiesDialog onClose={() => {}} />);
  const says = (text: string) => vi.waitFor(() => expect(dialog.textContent).toContain(text));
  const press = (label: string) =>
    flushSync(() => [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click());

  await says('Aucune identité approuvée.');
  press('Ajouter des certificats…');
  await says('1 identité(s) approuvée(s).');
  await says('Anne: Martin');
  press('Ajouter des certificats…');
  await says('Aucun certificat reconnu');

  picks.push('/Anne.cer');
  press('Exporter…');
  await says('Certificat de Anne: Martin enregistré : /Anne.cer.');
  expect(files.get('/Anne.cer')).toEqual(Uint8Array.of(0, 1, 2));
  press('E-mail…');
  await says('le fichier .cer est montré');

  press('Exporter en .cer…');
  await says('Choisissez votre fichier .pfx ou .p12.');
  press('Choisir le fichier…');
  await says('anne.cer');
  picks.push('/Moi.cer');
  press('Exporter en .cer…');
  press('Exporter en .cer…');
  await says('Certificat public enregistré : /Moi.cer.');
  expect(publicCertificate).toHaveBeenCalledOnce();
  press('Retirer');
  await answer('Retirer « Anne: Martin »', 'Retirer');
  await says('Aucune identité approuvée.');
});

test('the European lists are read when the user says so, and their state is told', async () => {
  let status = NO_LISTS;
  const update = vi.fn(async () => {
    status = { ...status, updatedAt: '2026-12-01T12:00:00.000Z', count: 900, countries: 29, failed: ['EL', 'PT'] };
    return status;
  });
  const { app } = playWindow([], {
    windowsCertificates: async () => null,
    trustList: async () => [],
    eutlStatus: async () => status,
    eutlUpdate: update,
    async eutlSetAuto(auto) {
      status = { ...status, auto };
    },
  });
  const dialog = draw(app, <IdentitiesDialog onClose={() => {}} />);
  const says = (text: string) => vi.waitFor(() => expect(dialog.textContent).toContain(text));
  const button = () =>
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === 'Mettre à jour');
  await says('Pas encore téléchargée.');
  flushSync(() => button()?.click());
  await says('à jour : 900 autorité(s) qualifiée(s), 29 liste(s) nationale(s) ; non lues : EL, PT.');
  await says('900 autorité(s) qualifiée(s) de 29 pays, mise à jour le 01/12/2026.');

  update.mockRejectedValueOnce(new Error('réponse HTTP 404'));
  flushSync(() => button()?.click());
  await says('Liste de confiance de l’UE : réponse HTTP 404');
  status = { ...status, canCheck: false };
  flushSync(() => dialog.querySelector<HTMLInputElement>('fieldset input')?.click());
  await says('Votre service informatique peut les ajouter.');
  expect([status.auto, button()?.disabled]).toEqual([false, true]);
});
