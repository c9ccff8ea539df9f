/*
 * Plays the signing dialog in a document window, with made-up certificates and a `signPdf` that
 * fails unless a test replaces it. `play` fills `localStorage` and opens the file, and `opened`
 * then shows the dialog and waits until it has settled. The tests check which certificate and
 * field are taken, when the button is enabled, what survives a failure or a change, and which
 * documents are refused. `playSlowFile` adds certificate files whose reading a test can hold back.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { CertificateInfo, SignatureRequest } from '../../../../core/signing/request';
import { documentState } from '../../../state/document/document';
import { rightsDialog } from '../../../state/document/protection';
import { openDigitalSign, signingUi } from '../../../state/signing/signing';
import { zonePick } from '../../../state/viewer/zonePick';
import { openFiles } from '../../files/opening/openDocuments';
import { save } from '../../files/saving/save';
import { digitalSignatureFeature } from './feature';

/**
 * 'Ancien' is valid for one day only and counts as expired, the others run until 2130. The
 * thumbprint is the name in capitals, so 'Zoé' is expected as 'ZOÉ' in a request.
 */
const certificate = (name: string): CertificateInfo => ({
  name,
  email: '',
  issuer: 'AC',
  validFrom: '2026-01-01T00:00:00Z',
  validTo: name === 'Ancien' ? '2026-01-02T00:00:00Z' : '2130-01-01T00:00:00Z',
  selfSigned: false,
  serialNumber: '',
  sha1: '',
  sha256: '',
  thumbprint: name.toUpperCase(),
});

/**
 * Two pages, with an empty signature field named Maire on the second. It hangs on both the form
 * and the page, as a PDF widget field does.
 */
const withField = handmade('A B', {
  catalog: '/AcroForm<</Fields[@field]>>',
  B: '/Annots[@field]',
  field: widget('/FT/Sig/T(Maire)'),
});

/** With the dialog open over a document, and these certificates in the system. */
async function play({ names = ['Anne', 'Zoé'], choice = {}, bytes = withField } = {}) {
  // Stored before the window is played and the dialog opened, so that both start from these
  // choices.
  localStorage.setItem('quorvin-pdf.signature.choix', JSON.stringify(choice));
  localStorage.setItem('ostrel.signature.enregistrer', 'same');
  // Failing by default keeps the file unwritten and the dialog open, while the mock still records
  // each request.
  const signPdf = vi.fn(async (_request: SignatureRequest) => {
    throw new Error('carte retirée');
  });
  const windowsCertificates = async () => names.map(certificate);
  const played = playDocuments([digitalSignatureFeature], { signPdf, windowsCertificates });
  await played.open('/a.pdf', bytes);
  // Looked up at every call, since the dialog may be gone or rendered anew between two checks.
  const dialog = () => document.querySelector('[role=dialog]');
  const button = () => dialog()?.querySelector<HTMLButtonElement>('.dialog-footer .primary');
  return {
    ...played,
    signPdf,
    dialog,
    button,
    async opened(start = {}) {
      openDigitalSign(played.app, start);
      await vi.waitFor(() => expect(dialog()?.textContent).toContain('Détails de la signature'));
      // Without this second wait a test could look at the button while the document is still being
      // prepared or the certificates read.
      await vi.waitFor(() =>
        expect(dialog()?.textContent).not.toMatch(/Préparation du document|Lecture des certificats/),
      );
    },
  };
}

test('a planned certificate that is not there is replaced by no other', async () => {
  // 'PAUL' matches neither 'ANNE' nor 'ZOÉ'. The button must stay disabled rather than fall back
  // on the first in the list.
  const { opened, button, dialog } = await play({ choice: { thumbprint: 'PAUL' } });
  await opened();
  expect([button()?.disabled, dialog()?.textContent?.includes('Le certificat prévu n’est pas là')]).toEqual([
    true,
    true,
  ]);
});

test('the field that is there is signed, and a failure leaves the dialog with all that was chosen', async () => {
  // One that has expired is not proposed.
  const { opened, button, dialog, signPdf, files } = await play({ names: ['Ancien', 'Zoé'] });
  // Kept to compare by identity: any write would put another array in its place.
  const before = files.get('/a.pdf');
  await opened();
  button()?.click();
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('Carte retirée'));
  expect(signPdf.mock.lastCall).toEqual([
    expect.objectContaining({
      windowsCertificate: 'ZOÉ',
      visible: { field: 'Maire' },
      reason: 'Approbation du document',
    }),
    undefined,
  ]);
  // An enabled button after the failure means that he can try again at once.
  expect([button()?.disabled, files.get('/a.pdf') === before]).toEqual([false, true]);
});

test('what has changed since it was opened is prepared again', async () => {
  const { app, opened, button, dialog, signPdf, reverse } = await play({ choice: { visible: false } });
  await opened();
  // `flushSync` renders the change before the next line reads the button; otherwise the old,
  // enabled one could still be seen.
  flushSync(reverse);
  expect(button()?.disabled).toBe(true);
  await vi.waitFor(() => expect(button()?.disabled).toBe(false));
  // Applies to the first click only; the second falls back on the failing mock of `play`. The
  // order is thus B A at the first request, and A B at the second, after the reversal made here.
  signPdf.mockImplementationOnce(async () => {
    // Another tab may have everything redacted.
    reverse();
    throw new Error('carte retirée');
  });
  button()?.click();
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('Carte retirée'));
  await vi.waitFor(() => expect(button()?.disabled).toBe(false));
  button()?.click();
  await vi.waitFor(() => expect(signPdf).toHaveBeenCalledTimes(2));
  // The pages are read from the bytes that were handed over, which proves that the second request
  // did not reuse the first preparation.
  const [first, second] = signPdf.mock.calls.map(([{ pdf }]) => pdfReaders(pdf).pages());
  expect([first, second]).toEqual([
    ['B', 'A'],
    ['A', 'B'],
  ]);
  expect(app.get(signingUi).dialog).toBeTruthy();
});

test('who opens it before his revision of a signed file is saved signs after the others', async () => {
  // The `/V` makes this field a signed one, unlike the empty field of `withField`.
  const signature = '/FT/Sig/T(Maire)/V<</Type/Sig/ByteRange[0 1 2 3]/Contents<3082>>>';
  const { app, opened, dialog, reverse } = await play({
    bytes: handmade('A B', {
      catalog: '/AcroForm<</Fields[@field]>>',
      B: '/Annots[@field]',
      field: widget(signature),
    }),
  });
  // Reversed before the dialog opens, so that it starts on a document that differs from its signed
  // file, and has to warn.
  reverse();
  await opened();
  expect(dialog()?.textContent).toMatch(/vont retirer les signatures.*Enregistrer une révision, puis signez/);
  // Both run together because `save` waits for the very question that `answer` settles; awaiting
  // one before the other would hang.
  await Promise.all([save(app, 'save', { revision: 'Relu' }), answer('reste dans le fichier', 'Enregistrer')]);
  // With the revision in the file, the open dialog prepares again by itself and drops its warning.
  await vi.waitFor(() => expect(dialog()?.textContent).not.toMatch(/vont retirer|Préparation du document/));
});

/** The dialog knows two certificate files, of which the first is read only once it may `arrive`. */
async function playSlowFile() {
  const identities = ['/lent.pfx', '/maire.pfx'].map(location => ({ location, name: location }));
  localStorage.setItem('ostrel.identites', JSON.stringify(identities));
  // Browsers send `storage` events only to other windows, so this one is told by hand that the
  // list has changed.
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.identites' }));
  const played = await play({ choice: { source: 'file' } });
  const { core, files, opened, dialog } = played;
  for (const { location } of identities) files.set(location, Uint8Array.of(1));
  // The promise runs its callback at once, so `arrive` is already the real `resolve` when it is
  // returned.
  let arrive = () => {};
  const late = new Promise<void>(resolve => {
    arrive = resolve;
  });
  // Taken before the spy is set, or the mock would call itself without end.
  const { readFiles } = core;
  vi.spyOn(core, 'readFiles').mockImplementation(async paths => {
    // Only a read that includes '/lent.pfx' is held back; '/maire.pfx' is answered straight away
    // and can overtake it.
    if (paths.includes('/lent.pfx')) await late;
    return readFiles(paths);
  });
  await opened();
  const list = [...(dialog()?.querySelectorAll('select') ?? [])].find(({ textContent }) =>
    textContent.includes('maire.pfx'),
  ) as HTMLSelectElement;
  return { dialog, list, arrive };
}

test('the certificate file that was chosen last is taken, however late another one is read', async () => {
  const { list, arrive } = await playSlowFile();
  list.value = '2';
  // React listens at the root of its tree, so the event has to bubble to be noticed.
  list.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => expect(list.title).toBe('/maire.pfx'));
  arrive();
  // Gives the late read a turn to finish. Without it the last check would pass before that read
  // could replace the choice.
  await new Promise(setImmediate);
  expect(list.title).toBe('/maire.pfx');
});

test('who types while the certificate is being read goes on typing there, and not in its password', async () => {
  const { dialog, arrive } = await playSlowFile();
  const reason = dialog()?.querySelector<HTMLInputElement>('input[role=combobox]');
  reason?.focus();
  arrive();
  // The password field appears only once the file has been read, which is the moment when focus
  // could be stolen.
  await vi.waitFor(() => expect(dialog()?.querySelector('input[type=password]')).not.toBeNull());
  expect(document.activeElement).toBe(reason);
});

test('who traces a place while he names a plan finds the name again', async () => {
  const { app, opened, dialog } = await play({ bytes: handmade('A') });
  await opened({ editPlan: true });
  // A function, because the dialog closes during the tracing and the input found afterwards is
  // another element.
  const name = () => dialog()?.querySelector<HTMLInputElement>('[placeholder="Ex. Arrêtés du maire"]');
  await type(name() as HTMLInputElement, 'Visa');
  [...(dialog()?.querySelectorAll('button') ?? [])]
    .find(({ textContent }) => textContent === 'Tracer la zone…')
    ?.click();
  // The dialog must be gone while a place is being picked, so the name has to be kept outside its
  // own components.
  await vi.waitFor(() => expect([dialog(), !!app.get(zonePick).picking]).toEqual([null, true]));
  // Settling the pick stands for drawing the rectangle, and brings the dialog back.
  app.get(zonePick).picking?.settle({ pageId: app.get(documentState).pages[0]?.id ?? '', rect: [10, 10, 180, 100] });
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('Zone tracée page 1'));
  expect(name()?.value).toBe('Visa');
});

test('a protected document is not signed, and says so', async () => {
  const { app, dialog, said } = await play({ bytes: protectedByQpdf(handmade('A'), '', ['256', '--extract=n']) });
  // Called directly, since `opened` would wait for a dialog that never comes. The refusal is there
  // at once, so nothing is awaited.
  openDigitalSign(app);
  expect([dialog(), said()]).toEqual([null, expect.stringContaining('Signature impossible sur un PDF protégé')]);
});

test('what an author forbids to save is not signed either, though only some pages are his', async () => {
  const { app, dialog, said } = await play();
  const forbidden = protectedByQpdf(handmade('B'), '', ['256', '--modify=none']);
  await openFiles(
    app,
    [
      { name: 'a.pdf', bytes: handmade('A') },
      { name: 'b.pdf', bytes: forbidden },
    ],
    true,
  );
  app.set(rightsDialog, { source: null });
  openDigitalSign(app);
  // This refusal is awaited, unlike the one for a protected document; only after it does a missing
  // dialog prove anything.
  await vi.waitFor(() => expect(said()).toContain('l’auteur de ce document interdit les modifications'));
  expect(dialog()).toBe(null);
});
