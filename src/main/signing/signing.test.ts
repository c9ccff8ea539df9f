import { expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { signingMembers } from '../../bridge/signing';
import { serve } from '../shell/serve';
import type { ProtectedStorage } from '../system/protectedStorage';
import type { FontInventory } from '../systemFonts/inventory';
import { pfxIdentity } from './keys/pfxIdentity';
import { createSelfSignedCertificate } from './keys/selfSigned';
import { createSigning } from './signing';

test('nobody is trusted without a yes to a question of the core, which says who it is', async () => {
  const shell = new FakeShell();
  const { boxes, presses } = shell.dialogs;
  const needs = { profile: temporaryFolder(), secrets: {} as ProtectedStorage, fonts: {} as FontInventory };
  serve(shell, signingMembers, createSigning({ ...needs, dialogs: shell.dialogs }).handlers);
  const page = shell.createView();
  const ask = (name: string, ...values: unknown[]) => shell.ask(page, name, ...values);
  const request = { name: 'Anne', organization: '', email: 'anne@mairie.fr', years: 1, password: 'secret' };
  const { certificate } = await pfxIdentity(await createSelfSignedCertificate(request), 'secret');
  const { fingerprint256 } = certificate.x509;

  expect(await ask('trustAdd', [certificate.der], false)).toBe(null);
  expect(await ask('trustList')).toEqual([]);
  presses.push('Approuver');
  expect(await ask('trustAdd', [certificate.der], false)).toBe(1);
  expect(await ask('trustAdd', [certificate.der], false)).toBe(0);

  await ask('trustSetRoot', fingerprint256, true);
  expect(await ask('trustList')).toMatchObject([{ name: 'Anne', root: false }]);
  presses.push('Approuver');
  for (const root of [true, false]) {
    await ask('trustSetRoot', fingerprint256, root);
    expect(await ask('trustList')).toMatchObject([{ root }]);
  }
  expect(boxes).toHaveLength(4);
  for (const { detail } of boxes)
    expect(detail).toContain(`Anne\némis par Anne\nempreinte SHA-256 : ${fingerprint256}`);
});
