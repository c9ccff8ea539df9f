import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { DEFAULT_PROFILE, type PrintProfile } from '../../../core/printProfiles/printProfile';
import type { CertificateInfo } from '../../../core/signing/request';
import { ProfileForm } from './ProfileForm';

const ANNE = { thumbprint: 'A1', name: 'Anne', issuer: 'Ville' } as CertificateInfo;

const SETTINGS = {
  profiles: [],
  defaultId: '',
  cloud: { dropbox: '/Dropbox' },
  documents: '/Documents',
  passwordsStored: true,
};

/** Keeps what the form gives, as the window does. */
function Owner({ first, onChange }: { first: PrintProfile; onChange(profile: PrintProfile): void }) {
  const [value, setValue] = useState(first);
  function keep(profile: PrintProfile) {
    setValue(profile);
    onChange(profile);
  }
  return <ProfileForm value={value} settings={SETTINGS} onChange={keep} />;
}

function openForm(changed: Partial<PrintProfile> = {}, members: Partial<Desktop> = {}) {
  let profile: PrintProfile = { ...DEFAULT_PROFILE, ...changed };
  const keep = (changed: PrintProfile) => {
    profile = changed;
  };
  const core = { windowsCertificates: async () => [ANNE], missingFiles: async () => [false], ...members };
  const box = draw(playWindow([], core).app, <Owner first={profile} onChange={keep} />);
  const labelled = (name: string) => {
    const found =
      box.querySelector(`[aria-label="${name}"], [placeholder="${name}"]`) ??
      [...box.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(name))?.control;
    if (!found) throw new Error(`no « ${name} » in ${box.textContent}`);
    return found as HTMLInputElement | HTMLSelectElement;
  };
  const press = (label: string) =>
    flushSync(() => [...box.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click());
  return {
    box,
    press,
    labelled,
    profile: () => profile,
    async set(name: string, value: string | boolean) {
      const control = labelled(name);
      if (typeof value === 'boolean') control.click();
      else if (control instanceof HTMLInputElement) await type(control, value);
      else {
        control.value = [...control.options].find(({ text }) => text === value)?.value ?? 'none';
        flushSync(() => control.dispatchEvent(new Event('change', { bubbles: true })));
      }
    },
  };
}

const { page, info, output, after } = DEFAULT_PROFILE;
const image = { format: 'png', base64: 'iVBORw0KGgo=', width: 40, height: 20 } as const;
const logo = { image, placement: 'top-left', width: 80, pages: 'all' } as const;

test.each<[tab: string, control: string, value: string | boolean, before: Partial<PrintProfile>, changed: object]>([
  ['Général', 'Format', 'A4', {}, { page: { ...page, size: 'A4' } }],
  ['Général', 'Résolution des images', '300 ppp (impression)', {}, { dpi: 300 }],
  ['Mise en page', 'Largeur', '0,1', { logo }, { logo: { ...logo, width: 10 } }],
  ['Mise en page', 'Largeur', '700', { logo }, { logo: { ...logo, width: 600 } }],
  ['Mise en page', 'Largeur', '', { logo }, { logo: { ...logo, width: 100 } }],
  ['Propriétés', 'Sujet', 'Voirie', {}, { info: { ...info, subject: 'Voirie' } }],
  ['Automatisation', 'Nom du fichier', '{date} {nom}', {}, { output: { ...output, fileName: '{date} {nom}' } }],
  ['Automatisation', 'Ouvrir le PDF', false, {}, { after: { ...after, open: false } }],
  ['Automatisation', 'Copier dans', 'Dropbox', {}, { after: { ...after, cloud: 'dropbox' } }],
])('%s, %s: %s changes its field alone', async (tab, control, value, before, changed) => {
  const { press, set, profile } = openForm(before);
  press(tab);
  await set(control, value);
  expect(profile()).toEqual({ ...DEFAULT_PROFILE, ...before, ...changed });
});

test('rights are changed without the passwords, which the page does not know', async () => {
  const security = {
    userPassword: 'x1',
    ownerPassword: 'x2',
    permissions: ALL_PERMISSIONS,
    algorithm: 'AES-128',
  } as const;
  const { box, press, profile } = openForm({ security });
  press('Sécurité');
  press('Modifier…');
  const dialog = await vi.waitUntil(() => box.querySelector('[role=dialog]'));
  for (const field of dialog.querySelectorAll<HTMLInputElement>('[type=password]')) {
    expect(field).toMatchObject({ readOnly: true, value: expect.not.stringContaining('x') });
  }
  flushSync(() =>
    [...dialog.querySelectorAll('label')].find(({ textContent }) => textContent === 'Impression')?.click(),
  );
  await answer('Protection par mot de passe', 'Appliquer');
  expect(profile().security).toEqual({ ...security, permissions: { ...ALL_PERMISSIONS, printing: false } });
});

test.each([
  ['a print', true, 'ils valent pour cette impression seulement'],
  ['the stored profiles', false, 'donnez-les dans la fenêtre de chaque impression'],
])('where no password can be stored, the form of %s says where it counts', (_case, forPrint, hint) => {
  const settings = { ...SETTINGS, passwordsStored: false };
  const form = <ProfileForm value={DEFAULT_PROFILE} settings={settings} forPrint={forPrint} onChange={() => {}} />;
  const box = draw(playWindow([], { windowsCertificates: async () => [] }).app, form);
  flushSync(() => [...box.querySelectorAll('button')].find(({ textContent }) => textContent === 'Sécurité')?.click());
  expect(box.textContent).toContain(hint);
});

test('the certificate on a card that is not plugged in stays, and gives way to a file with the same reason', async () => {
  const signature = {
    certificate: { kind: 'windows', thumbprint: 'B2', name: 'Bruno' },
    reason: 'Conforme',
    location: '',
    timestamp: false,
  } as const;
  const { press, labelled, profile } = openForm({ signature }, { pickPaths: async () => ['/clés/anne.pfx'] });
  press('Sécurité');
  const shown = () => {
    const list = labelled('Certificat') as HTMLSelectElement;
    return Array.from(list.options, ({ text, selected }) => (selected ? `*${text}` : text));
  };
  await vi.waitFor(() => expect(shown()).toEqual(['Aucune signature', 'Anne (Ville)', '*Bruno (non trouvé)']));
  press('Fichier .pfx…');
  await vi.waitFor(() => expect(shown()).toEqual(['Aucune signature', 'Anne (Ville)', '*Fichier : anne.pfx']));
  const certificate = { kind: 'file', path: '/clés/anne.pfx', password: '', name: 'anne.pfx' };
  expect(profile().signature).toEqual({ ...signature, certificate });
});

test('a document is merged once it is chosen, and said to be gone', async () => {
  const picks = [[], ['/plans/annexe.pdf']];
  const { box, press, labelled, profile } = openForm(
    {},
    { pickPaths: async () => picks.shift() ?? [], missingFiles: async () => [true] },
  );
  press('Automatisation');
  labelled('Fusionner').click();
  await vi.waitFor(() => expect(picks).toHaveLength(1));
  expect(profile().after.merge).toBeNull();
  labelled('Fusionner').click();
  await vi.waitFor(() => expect(profile().after.merge).toEqual({ path: '/plans/annexe.pdf', position: 'after' }));
  await vi.waitFor(() => expect(box.textContent).toContain('Fichier introuvable : /plans/annexe.pdf'));
});
