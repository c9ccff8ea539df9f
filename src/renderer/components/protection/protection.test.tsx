import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow, restrict, showPages } from '../../../../test/playWindow';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { readProtectionPlan } from '../../../core/protection/plans/plan';
import { documentState } from '../../state/document/document';
import { changeProtectionPlans, loadProtectionPlans } from '../../state/protection/protectionPlans';
import { protectionUi } from '../../state/protection/protectionUi';
import { protectionFeature } from './feature';
import ProtectionPanel from './ProtectionPanel';
import { copyProtectionPlan, deletePlan } from './planActions';
import { PLAN_DRAG } from './planDrops';

const COLLEAGUES = readProtectionPlan({
  id: 'ppc',
  name: 'Collègues',
  permissions: ALL_PERMISSIONS,
  algorithm: 'AES-256',
  certificates: { recipients: [{ name: 'Anna', der: 'MIIB' }], permissions: ALL_PERMISSIONS },
});

function open() {
  const played = playWindow([protectionFeature, { commands: { protectCertificates() {} } }]);
  const { app } = played;
  Object.assign(app.platform, { certificates: {} });
  changeProtectionPlans(() => (COLLEAGUES ? [COLLEAGUES] : []));
  const drop = (id: string) => {
    const dataTransfer = { types: [PLAN_DRAG], getData: () => id };
    dispatchEvent(Object.assign(new Event('drop', { cancelable: true }), { dataTransfer }));
  };
  return { ...played, drop, extras: () => app.get(documentState).extras, dialog: () => app.get(protectionUi).dialog };
}

test('a dropped plan asks for passwords, and one for people protects at once', async () => {
  const { app, drop, extras, dialog, said } = open();
  drop('interactif');
  await vi.dynamicImportSettled();
  expect(dialog()).toBeNull();

  showPages(app, 1);
  drop('gone');
  await vi.dynamicImportSettled();
  expect(dialog()).toBeNull();
  drop('interactif');
  await vi.waitFor(() => expect(dialog()).toEqual({ planId: 'interactif' }));

  const security = { userPassword: 'lire', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.set(documentState, { extras: { ...extras(), security } });
  drop('ppc');
  await vi.waitFor(() => expect(said()).toContain('(1 destinataire(s)). Si vous n’en êtes pas, vous ne pourrez plus'));
  expect(extras()).toMatchObject({ security: null, certificates: COLLEAGUES?.certificates });
  app.command('removeProtection');
  await vi.waitFor(() => expect(extras()).toMatchObject({ security: null, certificates: null }));
});

test('what an author has forbidden is told, and no plan changes it', async () => {
  const { app, drop, dialog, said } = open();
  showPages(app, 1);
  restrict(app, { printing: 'low', assembling: false });
  const panel = draw(app, <ProtectionPanel />);
  expect(panel.querySelector('section')?.textContent).toMatch(
    /Impression en basse résolution seulement\.Assemblage \(/,
  );
  drop('interactif');
  await vi.waitFor(() => expect(said()).toContain('n’autorise pas « Mot de passe »'));
  expect(dialog()).toBeNull();
});

test('a document that came for people says how it is encrypted, not that nobody can open it', () => {
  const { app, extras } = open();
  const reopened = {
    userPassword: 'k',
    ownerPassword: '',
    permissions: ALL_PERMISSIONS,
    algorithm: 'AES-128',
  } as const;
  const certificates = { recipients: [], permissions: ALL_PERMISSIONS, reopened };
  app.set(documentState, { extras: { ...extras(), certificates } });
  const panel = draw(app, <ProtectionPanel />);
  expect(panel.textContent).toContain('(inchangés).Chiffrement : AES 128 bits.');
});

test('plans are copied and deleted, but for those of the program', async () => {
  const { app } = open();
  const panel = draw(app, <ProtectionPanel />);
  const names = () => Array.from(panel.querySelectorAll('.protection-plan > p'), ({ textContent }) => textContent);
  await copyProtectionPlan(app, 'confidentialite');
  await copyProtectionPlan(app, 'confidentialite');
  flushSync(() => {});
  expect(names().slice(3)).toEqual([
    'Collègues · certificat',
    'Confidentialité (copie) · mot de passe',
    'Confidentialité (copie 2) · mot de passe',
  ]);
  expect(panel.querySelectorAll('[aria-label="Supprimer ce plan"]')).toHaveLength(3);

  expect(await deletePlan('confidentialite')).toBe(false);
  const deleted = deletePlan('ppc');
  await answer('« Collègues »', 'Supprimer');
  expect(await deleted).toBe(true);
  await vi.waitFor(() => expect(loadProtectionPlans()).toHaveLength(2));
});
