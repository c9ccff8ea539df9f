/*
 * Plays signature checks through whole documents, from the opening to what the user reads, with
 * the cryptographic part replaced. `play` takes a function that answers in place of the platform's
 * check, so each test chooses the reports while the code between them and the screen is the real
 * one. The tests share small handmade PDF files with one signed and one empty field. Results
 * arrive asynchronously, hence `vi.waitFor` around many expectations; `flushSync` is there where
 * React must have drawn before the next line.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { CertificateReport, SignatureReport } from '../../../../core/signing/report';
import { documentState } from '../../../state/document/document';
import { forms, readForms } from '../../../state/forms/forms';
import { setNotice, setStatus } from '../../../state/frame/status';
import { signatureReports } from '../../../state/signing/signatureReports';
import { signingUi } from '../../../state/signing/signing';
import { openFiles } from '../../files/opening/openDocuments';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { hexGroups } from '../certificates/CertificateDetails';
import { signatureReportsFeature } from './feature';
import { SignatureTargets } from './SignatureTargets';
import { SignaturesPanel } from './SignatureViews';

/**
 * The good case, trusted and valid at signing. Tests spread it and change the one fact they are
 * about.
 */
const ANNE: CertificateReport = {
  name: 'Anne Martin',
  organization: 'Mairie',
  email: '',
  issuer: 'Autorité',
  serialNumber: '01AB',
  sha1: '',
  sha256: '',
  validFrom: '2024-01-01T00:00:00.000Z',
  validTo: '2034-01-01T00:00:00.000Z',
  selfSigned: false,
  validAtSigning: true,
  expired: false,
  chain: ['Anne Martin', 'Autorité'],
  trust: 'trusted',
};

/**
 * A valid signature unless `more` says otherwise. Two reports made without a `signedLength` share
 * the value 100 and would count as the same signature when one is checked again.
 */
const report = (more: Partial<SignatureReport> = {}): SignatureReport => ({
  field: 'maire',
  page: 1,
  kind: 'signature',
  subFilter: 'adbe.pkcs7.detached',
  signedAt: '2026-03-01T10:00:00.000Z',
  timestamped: false,
  reason: '',
  location: '',
  contactInfo: '',
  digestAlgorithm: 'SHA-256',
  integrity: true,
  signatureValid: true,
  coversWholeFile: true,
  laterRevisions: 0,
  certificate: ANNE,
  status: 'valid',
  messages: [],
  signedLength: 100,
  ...more,
});

/** Two signature fields, the first of which is signed. */
const signed = (pages = 'A', marks = '') =>
  handmade(pages, {
    mark: '<</Type/Annot/Subtype/Redact/Rect[10 140 290 190]>>',
    maire: widget('/FT/Sig/T(maire)/V<</Type/Sig>>'),
    autre: widget('/FT/Sig/T(autre)'),
    A: `/Annots[@maire @autre ${marks}]`,
    catalog: '/AcroForm<</Fields[@maire @autre]>>',
  });

/**
 * The check at the opening is switched off, or it would call the fake as well and disturb both the
 * status and the count of calls. A test that needs it removes the key again.
 */
function play(verifySignatures = async (_pdf: Uint8Array): Promise<SignatureReport[]> => [report()]) {
  localStorage.setItem('quorvin-pdf.verify-on-open', 'off');
  return playDocuments([signatureReportsFeature], { verifySignatures });
}

test('signatures are found where their pages are now, under the names of their files', async () => {
  const { app, reverse } = play();
  await openFiles(
    app,
    [
      { name: 'a.pdf', bytes: signed('A B') },
      { name: 'b.pdf', bytes: signed() },
    ],
    true,
  );
  // The pages are a1, a2, b1 before and b1, a2, a1 after. The signature of b.pdf is thus on page 1
  // and comes first, that of a.pdf is on page 3. With two files, each field bears the name of its
  // file.
  reverse();
  app.command('verifySignatures');
  await vi.waitFor(() => expect(app.get(signatureReports).dialog).toHaveLength(2));
  expect(app.get(signatureReports).dialog).toMatchObject([
    { field: 'b.pdf — maire', page: 1 },
    { field: 'a.pdf — maire', page: 3 },
  ]);
});

test('the panel says what it speaks of, and why it has nothing to say', async () => {
  // A mock and no plain function, as the bytes it was called with are looked at below.
  const check = vi.fn(async (_pdf: Uint8Array) => [report()]);
  const { app, open, files } = play(check);
  await open('/a.pdf', signed('A B'));
  const panel = draw(app, <SignaturesPanel />);
  await vi.waitFor(() => expect(panel.textContent).toContain('Valide, document intact'));
  expect(panel.textContent).not.toContain('tel qu’il a été ouvert');
  // Turning the pages round makes the document dirty, and the note about unsaved changes must
  // appear without a new check.
  flushSync(() => app.doc.update(pages => pages.toReversed()));
  expect(panel.textContent).toContain('vos modifications n’en font pas partie');
  // One byte longer and with the same beginning: this is what `withLaterVersions` takes for a
  // later revision of the opened file. A file that differed at the start would be ignored and the
  // opened bytes checked.
  const revised = new Uint8Array([...signed('A B'), 10]);
  files.set('/a.pdf', revised);
  // Marking as saved replaces the stored file in the state, and that makes the panel check again,
  // now with the revised bytes.
  flushSync(() => app.doc.markSaved({ name: 'a.pdf', location: '/a.pdf' }));
  await vi.waitFor(() => expect(check.mock.lastCall?.[0]).toEqual(revised));
  // Saved, yet the sources still count signatures, so there is nothing to warn of.
  expect(panel.textContent).not.toContain('Ce contrôle porte');
  flushSync(() => app.doc.update(pages => pages.toReversed().slice(1)));
  // Set by hand to stand for a save that left no signature. Together with a document that is
  // neither pristine nor dirty, this leads to the last of the notes.
  for (const source of app.get(documentState).sources) source.signatureCount = 0;
  flushSync(() => app.doc.markSaved({ name: 'a.pdf', location: '/a.pdf' }));
  await vi.waitFor(() => expect(panel.textContent).toContain('n’est plus signé'));

  // A rejected check must end as trouble in the panel, and not leave it saying that the check is
  // running.
  check.mockRejectedValue(new Error('mémoire pleine'));
  await open('/b.pdf', signed());
  await vi.waitFor(() => expect(panel.textContent).toContain('mémoire pleine'));
});

test.each<[string, Partial<CertificateReport>, string]>([
  ['is known', {}, 'signature-valid'],
  ['nobody vouches for', { trust: 'selfSigned' }, 'signature-doubtful'],
  ['had no valid certificate any more', { validAtSigning: false }, 'signature-doubtful'],
])('a good signature is green only when its signer %s', async (_case, facts, look) => {
  // The signature is valid in all three cases; what varies is the certificate, and with it the
  // look.
  const { app, open } = play(async () => [report({ certificate: { ...ANNE, ...facts }, certificates: ['AA=='] })]);
  await open('/a.pdf', signed());
  const panel = draw(app, <SignaturesPanel />);
  await vi.waitFor(() => expect(panel.querySelector('.signature')?.classList).toContain(look));
  expect(panel.textContent).toContain('Valide, document intact');
  expect(panel.textContent?.includes('1 d’identité non garantie')).toBe(look === 'signature-doubtful');
  // The advice to call the person belongs to a self-signed certificate alone. A certificate that
  // was not valid at signing is doubtful too, but gets no such advice.
  expect(panel.textContent?.includes('appelez cette personne')).toBe(facts.trust === 'selfSigned');
});

test('a signature that is checked again takes its own place', async () => {
  // The fake reads this variable at each call, so changing it later alters the second check and
  // not the first.
  let status: SignatureReport['status'] = 'valid';
  // Both reports have the field « maire » and differ in `signedLength`, 50 and 100. A search by
  // name would find the first one and renew the wrong entry.
  const { app, open, said, idle } = play(async () => [report({ signedLength: 50 }), report({ status })]);
  await open('/a.pdf', signed());
  app.command('verifySignatures');
  await vi.waitFor(() => expect(app.get(signatureReports).dialog).toHaveLength(2));
  status = 'invalid';
  // The last entry, so that a result put in the first place by mistake would show.
  const entry = [...document.querySelectorAll('.signature')].at(-1);
  entry?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  // The menu is drawn a little after the event, so its items are waited for.
  const items = await vi.waitFor(() => {
    const found = [...document.querySelectorAll<HTMLElement>('[role=menuitem]')];
    expect(found.length).toBeGreaterThan(0);
    return found;
  });
  expect(items.map(({ textContent }) => textContent)).toEqual([
    'Vérifier cette signature',
    'Afficher la page 1',
    'Certificat du signataire…',
  ]);
  items[0]?.click();
  await idle();
  // The first stays valid and the second, which was checked again, is now invalid: same length,
  // same order.
  expect(app.get(signatureReports).dialog?.map(({ status }) => status)).toEqual(['valid', 'invalid']);
  expect(said()).toBe('Signature de Anne Martin vérifiée : non valide.');
});

test('at the opening a verdict takes the place of the warning, but not of what matters more', async () => {
  const check = vi.fn(async () => [
    report(),
    report({ status: 'modified', certificate: { ...ANNE, trust: 'unknown' } }),
  ]);
  const { app, open, said } = play(check);
  // Undoes what `play` has set, since here the check at the opening is the very thing tested.
  localStorage.removeItem('quorvin-pdf.verify-on-open');
  // Nothing is drawn here for which the check would wait.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  // The added redaction mark gives the notice a second part behind the one about signatures.
  await open('/a.pdf', signed('A', '@mark'));
  // Before the check is done, the warning that a change will invalidate the signature must be
  // there.
  expect(said()).toContain('toute modification l’invalidera');
  // The verdict has replaced the first part, and the text about the redaction mark still follows.
  // The second report counts twice: as followed by changes and as of no vouched identity.
  await vi.waitFor(() =>
    expect(said()).toMatch(
      /^2 signature\(s\) : 1 valide\(s\), 1 suivie\(s\) de modifications, 1 d’identité non garantie\..* marque\(s\) de caviardage/,
    ),
  );

  // One altered signature out of two is told of alone, without the count of valid ones.
  check.mockResolvedValue([report(), report({ status: 'altered' })]);
  await open('/c.pdf', signed());
  await vi.waitFor(() => expect(said()).toContain('ce document a été changé après 1 signature sur 2.'));

  check.mockResolvedValue([report({ status: 'invalid' })]);
  await open('/b.pdf', signed());
  // This notice does not begin with the one about signatures, so even a forgery has to wait for
  // it.
  setNotice(app, 'Le disque est plein.');
  // One call for each of the three openings: the check for b.pdf has started by now.
  await vi.waitFor(() => expect(check).toHaveBeenCalledTimes(3));
  // Lets the pending promises run, otherwise the next line could pass merely because the verdict
  // had not had its turn.
  await new Promise(setImmediate);
  expect(said()).toBe('Le disque est plein.');
  // Emptying the status ends the wait, and the withheld verdict appears after all.
  setStatus(app, '');
  await vi.waitFor(() => expect(said()).toContain('Attention : 1 signature(s) non valide(s) sur 1.'));
});

test('a click on a signature checks it, one on an empty field signs there', async () => {
  const { app, open, state } = play();
  await open('/a.pdf', signed());
  // Fills the slice `forms`, from which the widgets of page index 0 are taken below.
  await readForms(app);
  const { pages, sources } = app.get(documentState);
  const widgets = sources.flatMap(source => app.get(forms).read.get(source)?.widgets.get(0) ?? []);
  // The parts of a frame that the component uses, with an identity matrix, so that rectangles in
  // the layer are those of the page.
  const frame = { page: pages[0], source: sources[0], toLayer: [1, 0, 0, 1, 0, 0] } as unknown as PageFrame;
  const layer = draw(app, <SignatureTargets frame={frame} widgets={widgets} />);
  const [ofMayor, empty] = layer.querySelectorAll('button');
  ofMayor?.click();
  await vi.waitFor(() => expect(app.get(signatureReports).dialog).toMatchObject([{ field: 'maire' }]));
  // Nothing is waited for here: for an empty field the handler opens the dialog before its first
  // `await`.
  empty?.click();
  expect(app.get(signingUi).dialog).toEqual({ field: 'autre' });

  // Closed again, so that the signing dialog plays no part in what follows.
  app.set(signingUi, { dialog: null });
  // The picture of a signature was placed in each field.
  const signedByHand = { ...frame, page: { ...frame.page, objects: widgets } } as unknown as PageFrame;
  // The widgets serve as the placed objects, so each has its centre in its own field. The empty
  // field loses its button and the signed one keeps it.
  const titles = Array.from(
    draw(app, <SignatureTargets frame={signedByHand} widgets={widgets} />).querySelectorAll('button'),
    ({ title }) => title,
  );
  expect(titles).toEqual([expect.stringContaining('pour la vérifier')]);

  // Looks at the first layer, which is still mounted: its buttons must go as soon as the flag is
  // set, and the flag alone makes the document dirty.
  flushSync(() => app.doc.updateExtras(extras => ({ ...extras, clearSignatureFields: true })));
  expect([layer.querySelector('button'), state().dirty]).toEqual([null, true]);
});

// Separators are dropped, letters become capitals and pairs are formed from the left, so an odd
// digit is left at the end: 12345 gives 12 34 5. An empty number stays empty.
test.each([
  ['', ''],
  ['12345', '12 34 5'],
  ['ab:cd:0f', 'AB CD 0F'],
])('the number « %s » reads « %s »', (hex, groups) => expect(hexGroups(hex)).toBe(groups));
