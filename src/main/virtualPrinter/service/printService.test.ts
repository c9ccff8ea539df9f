import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import type { PlatformFile } from '../../../bridge/documents';
import type { MailResult } from '../../../bridge/mail';
import { type PrintRunResult, printWindowMembers } from '../../../bridge/printWindow';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { DEFAULT_PROFILE, type PrintProfile } from '../../../core/printProfiles/printProfile';
import type { SignatureRequest } from '../../../core/signing/request';
import { serve } from '../../shell/serve';
import type { Notice } from '../../system/statusIcon/statusIcon';
import type { CallPrintThread } from '../thread/startPrintThread';
import { createPrintService, type PrintServiceNeeds } from './printService';

vi.mock('../../system/openWithSystem');
temporaryProfile();

/** A computer with its user, over starts and ends of the program. */
function playComputer(profile: Partial<PrintProfile> = {}) {
  const folder = temporaryFolder();
  const output = { folder: join(folder, 'Factures'), fileName: '{nom}', autoSave: true };
  const standard: PrintProfile = { ...DEFAULT_PROFILE, name: 'Standard', output, ...profile };
  const signed: SignatureRequest[] = [];
  const opened: string[] = [];
  const unsaved: PlatformFile[] = [];
  const notices: Notice[] = [];
  const withPasswords = vi.fn(async (profile: PrintProfile) => profile);
  const mail = vi.fn(async (): Promise<MailResult> => 'sent');

  function start(needs: Partial<PrintServiceNeeds> = {}) {
    const shell = new FakeShell();
    const service = createPrintService({
      profile: folder,
      shell,
      mail,
      profiles: {
        loadPrintProfiles: async () => ({ profiles: [standard], defaultId: 'standard' }),
        savePrintProfiles: async () => {},
        passwordsStored: async () => true,
        withPasswords,
      },
      status: { hasIcons: () => true, notify: notice => notices.push(notice), addIcon: vi.fn(), stop() {} },
      call: (async (_name: string, pdf: Uint8Array) => {
        if (!pdf.length) throw new Error('PDF illisible');
        return { bytes: pdf, pageCount: 1, notes: [] };
      }) as unknown as CallPrintThread,
      countPages: async () => 3,
      openInEditor: path => opened.push(path),
      openUnsaved: async file => void unsaved.push(file),
      async sign(request) {
        signed.push(request);
        const { length } = request.pdf;
        return { bytes: Buffer.from('signature'), kept: length, certificate: {} as never, timestamp: null };
      },
      ...needs,
    });
    serve(shell, printWindowMembers, service.handlers);
    const windows = () => shell.windows.filter(({ alive }) => alive);
    return {
      ...service,
      shell,
      windows,
      titles: () => windows().map(({ title }) => /« (.*) »/.exec(title)?.[1]),
      /** The page of a window asks about its own print. */
      ask: (name: keyof typeof printWindowMembers, page = windows().at(-1)?.views[0] as FakeView) =>
        shell.ask(page, name, new URLSearchParams(page.address.split('?')[1]).get('job'), standard),
      end() {
        shell.ending = true;
        for (const window of windows()) window.destroy();
      },
    };
  }

  function print(name: string, content = `%PDF-${name}`) {
    const path = join(folder, 'Impressions', `${name}.pdf`);
    mkdirSync(join(path, '..'), { recursive: true });
    writeFileSync(path, content);
    return { path, jobName: '' };
  }
  const made = () => (existsSync(output.folder) ? readdirSync(output.folder).sort() : []);
  return { folder, output, standard, start, print, made, signed, opened, unsaved, notices, withPasswords, mail };
}

test('a print becomes one PDF after a look at its window', async () => {
  const { start, print, made, opened, output } = playComputer();
  const program = start();
  await program.receivePrint(print('Devis'));
  expect(program.titles()).toEqual(['Devis']);
  expect(await program.ask('printJob')).toEqual({ id: '1', name: 'Devis', jobName: '', pages: 3 });
  const path = join(output.folder, 'Devis.pdf');
  const [first, second] = await Promise.all([program.ask('runPrintJob'), program.ask('runPrintJob')]);
  expect(first).toEqual({ ok: true, path, message: `PDF créé : ${path}`, notes: [] });
  expect(second).toEqual(first);
  expect([made(), opened]).toEqual([['Devis.pdf'], [path]]);
  expect(await program.ask('runPrintJob')).toMatchObject({
    ok: false,
    message: expect.stringContaining('introuvable'),
  });
  expect(await program.ask('printJob')).toBeNull();
  program.end();
  const next = start();
  await next.showWaitingPrints();
  expect(next.titles()).toEqual([]);
});

test('a PDF that nothing shows is announced, for its window has closed by itself', async () => {
  const { start, print, notices } = playComputer({ after: { ...DEFAULT_PROFILE.after, open: false } });
  const program = start();
  await program.receivePrint(print('Devis'));
  await program.ask('runPrintJob');
  expect(notices).toMatchObject([{ title: 'PDF créé', text: 'Devis.pdf' }]);
});

test('without a window the user is told, and no PDF replaces another', async () => {
  const { start, print, made, notices, opened, output } = playComputer({ ask: false });
  const program = start();
  const prints = [print('Devis'), print('Vide', '')];
  await Promise.all([...prints, prints[0] as (typeof prints)[0]].map(program.receivePrint));
  expect(made()).toEqual(['Devis (2).pdf', 'Devis.pdf']);
  expect(notices.map(({ title, text }) => `${title} : ${text}`).sort()).toEqual([
    'Impression non traitée : Création impossible : PDF illisible',
    'PDF créé : Devis (2).pdf',
    'PDF créé : Devis.pdf',
  ]);
  for (const { onClick } of notices) onClick?.();
  expect(opened.slice(2).sort()).toEqual(made().map(name => join(output.folder, name)));
  // The user can do something about it.
  expect(program.titles()).toEqual(['Vide']);
});

type Program = ReturnType<ReturnType<typeof playComputer>['start']>;
test.each<[what: string, stays: boolean, act: (program: Program) => unknown, unsaved?: string]>([
  ['nothing was answered', true, () => {}],
  ['its PDF could not be made', true, program => program.ask('runPrintJob')],
  ['the user has closed its window', false, program => program.windows()[0]?.closeAsked.emit()],
  ['the user has cancelled', false, program => program.ask('closePrintWindow')],
  ['it was opened as it came', false, program => program.ask('openPrintRaw'), 'Vide.pdf'],
  ['its page has failed, and was opened again', true, program => program.windows()[0]?.views[0]?.kill()],
])('a print of which %s: comes again with the next start: %s', async (_, stays, act, name) => {
  const { start, print, unsaved } = playComputer({ ask: true });
  const program = start();
  await program.receivePrint(print('Vide', ''));
  await act(program);
  expect(program.titles()).toEqual(stays ? ['Vide'] : []);
  program.end();
  const next = start();
  await next.showWaitingPrints();
  expect(next.titles()).toEqual(stays ? ['Vide'] : []);
  expect(unsaved).toMatchObject(name ? [{ name, unsaved: true }] : []);
});

test('a print opened as it came is kept until its page has it', async () => {
  const { start, print } = playComputer();
  const program = start({ openUnsaved: () => new Promise(() => {}) });
  await program.receivePrint(print('Devis'));
  await program.ask('openPrintRaw');
  expect(program.titles()).toEqual([]);
  const next = start();
  await next.showWaitingPrints();
  expect(next.titles()).toEqual(['Devis']);
});

test('the window comes back whose page fails while its user is asked for a place', async () => {
  const { start, print, output, standard } = playComputer();
  standard.output = { ...output, autoSave: false };
  const program = start();
  let cancel = (_: null) => {};
  const saveFile = vi.spyOn(program.shell.dialogs, 'saveFile');
  saveFile.mockImplementationOnce(() => new Promise(resolve => (cancel = resolve)));
  await program.receivePrint(print('Devis'));
  const run = program.ask('runPrintJob');
  await vi.waitFor(() => expect(saveFile).toHaveBeenCalled());
  program.windows()[0]?.views[0]?.kill();
  cancel(null);
  await run;
  expect(program.titles()).toEqual(['Devis']);
});

test('prints come back whose windows went with the browser, and those whose failure nobody has seen', async () => {
  const { start, print, standard } = playComputer();
  const program = start();
  const names = Array.from({ length: 10 }, (_, index) => `Plan ${index}`);
  for (const name of names) await program.receivePrint(print(name));
  program.end();
  program.shell.ending = false;
  await program.receivePrint(print('Devis'));
  standard.ask = false;
  await program.receivePrint(print('Vide', ''));
  await program.showWaitingPrints();
  const seen: unknown[] = [];
  for (let window = program.windows()[0]; window; [window] = program.windows()) {
    seen.push(program.titles()[0]);
    window.closeAsked.emit();
  }
  expect(seen.sort()).toEqual(['Devis', ...names, 'Vide']);
});

test('many prints at once open few windows, and each its own in the end', async () => {
  const { start, print } = playComputer();
  const program = start();
  const names = Array.from({ length: 12 }, (_, index) => `Plan ${index}`);
  for (const name of names) await program.receivePrint(print(name));
  expect(program.windows().length).toBe(8);
  const places = new Set<string>();
  const seen: unknown[] = [];
  for (let window = program.windows()[0]; window; [window] = program.windows()) {
    for (const { views } of program.windows()) views[0]?.loaded.emit();
    await vi.waitFor(() => expect(program.windows().every(({ visible }) => visible)).toBe(true));
    if (!seen.length) for (const { normal } of program.windows()) places.add(`${normal.x} ${normal.y}`);
    seen.push(program.titles()[0]);
    window.closeAsked.emit();
  }
  expect([seen, places.size]).toEqual([names, 8]);
});

test('the document of one print hides neither its notes nor the next print', async () => {
  const { start, print } = playComputer({ after: { ...DEFAULT_PROFILE.after, open: true, email: true } });
  let documentSeen: (() => void) | undefined;
  const program = start({
    mail: async () => 'unavailable',
    openInEditor(_path, onSeen) {
      documentSeen = onSeen;
    },
  });
  for (const name of ['Devis', 'Plan']) await program.receivePrint(print(name));
  const [devis, plan] = program.windows();
  await program.ask('runPrintJob', devis?.views[0]);
  expect([devis?.raises, plan?.raises]).toEqual([1, 0]);
  devis?.destroy();
  expect(plan?.raises).toBe(1);
  // The program had no window yet.
  documentSeen?.();
  expect(plan?.raises).toBe(2);
});

test('what fails once the PDF is written is a note', async () => {
  const after = { ...DEFAULT_PROFILE.after, email: true };
  const { start, print, made, mail, notices } = playComputer({ after });
  const program = start();
  for (const [name, fail] of [
    ['Absente', async () => 'unavailable' as const],
    ['Fermée', () => Promise.reject(new Error('trop long'))],
  ] as const) {
    mail.mockImplementationOnce(fail);
    await program.receivePrint(print(name));
    const { ok, notes } = (await program.ask('runPrintJob')) as PrintRunResult;
    expect([ok, notes]).toEqual([true, [expect.stringMatching(/Aucune messagerie|trop long/)]]);
  }
  expect(made()).toEqual(['Absente.pdf', 'Fermée.pdf']);

  // The window need not wait for the message.
  let close = (_: MailResult) => {};
  mail.mockImplementationOnce(() => new Promise(resolve => (close = resolve)));
  await program.receivePrint(print('Longue'));
  const run = program.ask('runPrintJob');
  await vi.waitFor(() => expect(mail).toHaveBeenCalledTimes(3));
  await program.ask('closePrintWindow');
  close('sent');
  await run;
  expect(notices).toMatchObject([{ title: 'PDF créé', text: 'Longue.pdf' }]);
});

test('nothing is written without its password, its place, or the certificate that was to sign it', async () => {
  const certificate = { kind: 'file' as const, path: '/certificats/mairie.pfx', password: '', name: '' };
  const signature = { certificate, reason: '', location: '', timestamp: false };
  const { start, print, made, output, standard, withPasswords } = playComputer({ signature });
  const program = start();
  await program.receivePrint(print('Devis'));
  const message = async () => ((await program.ask('runPrintJob')) as PrintRunResult).message;
  expect(await message()).toMatch(/^Création impossible : « mairie.pfx » est introuvable/);
  standard.signature = null;
  withPasswords.mockRejectedValueOnce(new Error('Le mot de passe enregistré ne peut pas être relu'));
  expect(await message()).toMatch(/^Création impossible : Le mot de passe/);
  standard.output = { ...output, autoSave: false };
  expect(await message()).toBe('Enregistrement annulé.');
  expect(made()).toEqual([]);
  writeFileSync(output.folder, '');
  standard.output = { ...output, folder: join(output.folder, 'Mars') };
  expect(await message()).toMatch(/^Création impossible : Le dossier « .*Mars » est introuvable/);
  expect(program.titles()).toEqual(['Devis']);
});

const asked = {
  windowsCertificate: 'AB12',
  reason: 'Accord',
  location: 'Lyon',
  tsaUrl: expect.stringMatching(/^http:/),
};
test.each([
  [{}, ['%PDF-Devissignature'], [asked], ['Horodatage non obtenu : signature sans horodatage.']],
  [
    { security: { userPassword: 'x', ownerPassword: '', permissions: ALL_PERMISSIONS, algorithm: 'AES-256' as const } },
    ['%PDF-Devis'],
    [],
    ['Signature impossible sur un PDF protégé par mot de passe : non apposée.'],
  ],
])('a signature comes last, and only where it can be %#', async (more, content, requests, notes) => {
  const certificate = { kind: 'windows' as const, thumbprint: 'AB12', name: '' };
  const signature = { certificate, reason: 'Accord', location: 'Lyon', timestamp: true };
  const { start, print, made, output, signed } = playComputer({ signature, ...more });
  const program = start();
  await program.receivePrint(print('Devis'));
  expect(await program.ask('runPrintJob')).toMatchObject({ ok: true, notes });
  expect(made().map(name => readFileSync(join(output.folder, name), 'latin1'))).toEqual(content);
  expect(signed).toMatchObject(requests);
});

test.each([
  ['secret', ''],
  ['', 'propriétaire'],
])('a print goes once its PDF needs a password « %s » to be read', async (userPassword, ownerPassword) => {
  const security = { userPassword, ownerPassword, permissions: ALL_PERMISSIONS, algorithm: 'AES-256' as const };
  const { start, print } = playComputer({ security });
  const program = start();
  const { path, jobName } = print('Salaires');
  await program.receivePrint({ path, jobName });
  expect(await program.ask('runPrintJob')).toMatchObject({ ok: true });
  await expect.poll(() => existsSync(path)).toBe(!userPassword);
});

test('a print whose pages can’t be counted has its window all the same', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { start, print } = playComputer();
  const program = start({ countPages: () => new Promise(() => {}) });
  await program.receivePrint(print('Sans fin'));
  const asked = program.ask('printJob');
  await vi.advanceTimersByTimeAsync(2000);
  expect(await asked).toMatchObject({ name: 'Sans fin', pages: 0 });
});

test('no other page learns of profiles, nor one window of another’s print', async () => {
  const { start, print } = playComputer();
  const program = start();
  for (const name of ['Devis', 'Salaires']) await program.receivePrint(print(name));
  const [first, second] = program.windows().map(({ views }) => views[0] as FakeView);
  expect(await program.shell.ask(first as FakeView, 'printJob', '2')).toBeNull();
  expect(await program.shell.ask(second as FakeView, 'printJob', '2')).toMatchObject({ name: 'Salaires' });
  const stranger = program.shell.createView();
  stranger.address = first?.address ?? '';
  for (const name of ['printJob', 'printSettings', 'savePrintProfiles', 'runPrintJob', 'openPrintRaw'] as const) {
    await expect(program.ask(name, stranger)).rejects.toThrow('not a print window');
  }
  expect(program.titles()).toEqual(['Devis', 'Salaires']);
});
