import { expect, test } from 'vitest';
import { builtinPrintProfiles } from './builtinPrintProfiles';
import { normalizeProfile } from './normalizeProfile';
import { jobDocumentName, printFileName } from './printNames';
import { DEFAULT_PROFILE } from './printProfile';

test('what is no profile is the standard one, and a sound one stays as it is', () => {
  for (const none of [undefined, null, 3, 'x', [], {}]) expect(normalizeProfile(none)).toEqual({ ...DEFAULT_PROFILE });
  for (const profile of builtinPrintProfiles()) expect(normalizeProfile(profile)).toEqual(profile);
  const full = {
    ...DEFAULT_PROFILE,
    security: {
      userPassword: 'a',
      ownerPassword: 'b',
      // What the dialog of protections gives.
      permissions: {
        printing: true,
        highResolution: false,
        copying: false,
        modifying: true,
        annotating: true,
        fillingForms: true,
      },
      algorithm: 'AES-128',
    },
    signature: {
      certificate: { kind: 'file', path: '/c.p12', password: 'p', name: 'c.p12' },
      reason: 'r',
      location: 'l',
      timestamp: true,
    },
    letterhead: { path: '/lettre.pdf', behind: false },
    stamp: {
      preset: { id: 'vu', label: 'VU', color: [0, 0, 1], dynamic: true },
      placement: 'center',
      pages: 'last',
      author: 'A',
    },
    logo: {
      image: { format: 'png', base64: 'AAAA', width: 2, height: 1 },
      placement: 'center',
      width: 4.5,
      pages: 'first',
    },
    after: {
      open: false,
      email: true,
      merge: { path: '/m.pdf', position: 'before' },
      cloud: 'dropbox',
      cloudFolder: 'x',
    },
  };
  expect(normalizeProfile(full)).toEqual(full);
});

test.each([
  [{ name: '  ' }, { name: 'Profil sans nom' }],
  [{ dpi: '300' }, { dpi: 0 }],
  [
    { dpi: 200, page: { size: 'A2', orientation: 'landscape' } },
    { dpi: 0, page: { size: 'source', orientation: 'landscape' } },
  ],
  [{ output: { fileName: ' ', folder: 3 } }, { output: { fileName: '{nom}', folder: '', autoSave: false } }],
  [{ security: { userPassword: 'a' } }, { security: null }],
  [
    { security: { permissions: { printing: false }, algorithm: 'RC4-128', scope: 'attachments' } },
    {
      security: {
        userPassword: '',
        ownerPassword: '',
        algorithm: 'AES-256',
        permissions: { printing: false, copying: true, modifying: true, annotating: true, fillingForms: true },
      },
    },
  ],
  [{ signature: { certificate: { kind: 'windows', thumbprint: '' } } }, { signature: null }],
  [
    { signature: { certificate: { kind: 'card', path: '/c.p12' } } },
    {
      signature: {
        certificate: { kind: 'file', path: '/c.p12', password: '', name: '' },
        reason: '',
        location: '',
        timestamp: false,
      },
    },
  ],
  [
    { letterhead: { path: '' }, stamp: { preset: {} }, watermark: { kind: 'text', size: 'large' } },
    { letterhead: null, stamp: null, watermark: expect.objectContaining({ size: 72 }) },
  ],
])('of %j, what is damaged is repaired', (given, repaired) => {
  expect(normalizeProfile(given)).toMatchObject(repaired);
});

test.each([
  [1000, 600],
  [4, 100],
  [4.5, 4.5],
  ['50', 100],
])('a logo %j points wide is %j wide', (width, result) => {
  const image = { format: 'jpg', base64: 'AAAA', width: 2, height: 1 };
  expect(normalizeProfile({ logo: { image, width } }).logo?.width).toBe(result);
});

const date = new Date(2024, 2, 5, 14, 7, 9);

test.each([
  ['Facture {date} {nom}', 'Devis', 'Facture 2024-03-05 Devis.pdf'],
  ['{profil}_{heure}.PDF', 'Devis', 'Bureau_14-07-09.pdf'],
  ['{nom}', 'a/b:c', 'a-b-c.pdf'],
  ['{nom}', 'Prix $& $1', 'Prix $& $1.pdf'],
  ['...', 'Devis', 'Document.pdf'],
  ['', 'Devis', 'Devis.pdf'],
  ['{nom}', `${'x'.repeat(149)}😀`, `${'x'.repeat(149)}.pdf`],
  ['{nom}', `${'x'.repeat(149)} (2)`, `${'x'.repeat(149)}.pdf`],
])('%j of %j gives %j', (template, name, result) => {
  expect(printFileName(template, { name, profile: 'Bureau', date })).toBe(result);
});

test.each([
  ['Microsoft Word - Contrat - avenant 3.docx', 'Contrat - avenant 3'],
  ['Microsoft Excel - Budget 2024.xlsx', 'Budget 2024'],
  ['Devis - Dupont', 'Devis - Dupont'],
  ['Microsoft Word - Bilan.doc [Mode de compatibilité]', 'Bilan'],
  ['*notes - Bloc-notes', 'notes'],
  ['notes.txt - Editor', 'notes'],
  ['Dupont - Editor', 'Dupont - Editor'],
  ['Plans.odt 1', 'Plans 1'],
  ['C:\\Dossier\\Plan.pdf', 'Plan'],
  ['https://mairie.fr/avis/?id=3', 'avis'],
  ['file:///C:/Lettre%20%C3%A0%20signer.html', 'Lettre à signer'],
  ['https://mairie.fr/100%', '100%'],
  ['Tarifs 2024/2025', 'Tarifs 2024/2025'],
  ['Notes.md', 'Notes.md'],
  [' .docx', 'Document'],
  ['', 'Document'],
])('a print sent as %j is of « %s »', (jobName, name) => {
  expect(jobDocumentName(jobName)).toBe(name);
});
