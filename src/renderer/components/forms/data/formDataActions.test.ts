/*
 * Plays the commands for form data from start to end: handmade PDFs go into a pretended file
 * system, commands and dialog buttons are used as a user would, and the messages and written files
 * are checked. `play` sets up one application per test, with its own queues of files to open and
 * places to save. Order matters in the tests: paths are queued before the step that asks for them.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { encryptPdf } from '../../../../core/protection/encryptDocument';
import { addRedactions } from '../../../../core/redaction/zones';
import { formDataUi } from '../../../state/forms/formData';
import type { AppWindow } from '../../../window/appWindow';
import { formDataFeature } from './feature';

/**
 * `more` is added to the field's dictionary as raw PDF, for instance its value or flags.
 */
const text = (name: string, more = '') => widget(`/FT/Tx/T(${name})${more}`);
/**
 * Four fields, each for a case of its own: a plain text, a box whose ticked value is 'Vu', a
 * read-only number and a password field. /Ff 1 is the flag for read-only, /Ff 8192 the one for
 * passwords.
 */
const FORM = handmade('A', {
  catalog: '/AcroForm<</Fields[@name @box @locked @secret]>>',
  A: '/Annots[@name @box @locked @secret]',
  name: text('nom', '/V(Dupont)'),
  box: widget('/FT/Btn/T(lu)/AP<</N<</Vu @look/Off @look>>>>'),
  locked: text('dossier', '/V(12.5)/Ff 1/AA<</F<</S/JavaScript/JS(AFNumber_Format\\(1,3,0,0,"",true\\))>>>>'),
  secret: text('code', '/Ff 8192'),
  look: '<</BBox[0 0 9 9]>> stream ',
});
const permissions = { ...ALL_PERMISSIONS, fillingForms: false, annotating: false, modifying: false };
/**
 * With an empty user password the file opens without asking but keeps its restrictions; with
 * another one it cannot be opened without that password.
 */
const protect = (userPassword: string) => encryptPdf(FORM, { userPassword, ownerPassword: 'x', permissions });

/**
 * `chosen` holds the paths that the next open dialogs return, first in, first out. `opened`
 * records what was passed on to another program.
 */
function play() {
  const chosen: string[] = [];
  const opened: string[] = [];
  // The callbacks below use `played` itself. That works because they run later, when it has its
  // value.
  const played = playDocuments([formDataFeature], {
    openFiles: async () => {
      const path = chosen.shift() ?? '';
      return [{ path, name: path.slice(1), bytes: played.files.get(path) ?? new Uint8Array() }];
    },
    pickFolder: async () => '/retours',
    // Lists what the test has put under /retours/, whereas `listTree` gives a fixed answer: one
    // form, and one subfolder that could not be read.
    listFolder: async () => [...played.files.keys()].filter(path => path.startsWith('/retours/')),
    listTree: async () => ({ paths: ['/retours/a.pdf'], unread: ['/retours/fermé'] }),
    openDataFile: async path => void opened.push(path),
  });
  const written = (path: string) => new TextDecoder().decode(played.files.get(path));
  return { ...played, chosen, opened, written };
}

test('answers leave without passwords, and come back in one step that leaves locked fields alone', async () => {
  const { app, open, files, picks, chosen, state, said, written, idle } = play();
  await open('/Reçu.PDF', FORM);
  // The answers exist only in the document's state; the file itself has the box unticked and no
  // code.
  app.doc.updateExtras(extras => ({ ...extras, formValues: { lu: true, code: 'secret' } }));
  picks.push('/a.xfdf');
  app.command('exportFormData');
  // Three of the four fields, as the password is not counted.
  await answer('3 champ(s)', 'Enregistrer…');
  await vi.waitFor(() => expect(said()).toBe('Données enregistrées : /a.xfdf'));
  // The ticked box is written as 'Vu', its own value in the file, not as true.
  expect(written('/a.xfdf').match(/<field .*/g)).toEqual([
    '<field name="nom"><value>Dupont</value></field>',
    '<field name="lu"><value>Vu</value></field>',
    '<field name="dossier"><value>12.5</value></field>',
  ]);

  // Changes all three answers: the name, the locked number from 12.5 to 13.5, and the box from
  // ticked to 'Off'.
  const changed = written('/a.xfdf').replace('Dupont', 'Łódź').replace('12', '13').replace('Vu', 'Off');
  files.set('/b.xfdf', new TextEncoder().encode(changed.replace('</fields>', '<field name="x"><value/></field>')));
  chosen.push('/b.xfdf');
  app.command('importFormData');
  // Filled are `nom` and `lu`, ignored is `x`, which the form does not have, and `dossier` stays
  // because it is read-only.
  await vi.waitFor(() =>
    expect(said()).toContain('2 champ(s) rempli(s), 1 inconnu(s) ignoré(s), 1 non modifié : dossier.'),
  );
  // `code` was not in the imported file, and keeps its answer.
  expect(state().extras.formValues).toEqual({ nom: 'Łódź', lu: false, code: 'secret' });
  await idle();
  // A single undo takes back both imported answers.
  app.doc.undo();
  expect(state().extras.formValues).toEqual({ lu: true, code: 'secret' });
});

// The same corner is marked in two ways: as a zone drawn in this application, and as a redaction
// annotation that the file brings along.
test.each([
  [
    'a zone',
    [] as const,
    (app: AppWindow) => app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[0, 0, 9, 9]])),
  ],
  ['a mark of another program', ['@mark'] as const, () => {}],
])('answers under %s leave neither with the others nor in a table, and the user is told', async (_, marks, mark) => {
  const { app, open, picks, said, written, idle } = play();
  // The second field is moved to 20–29 across, clear of the mark at 0–9, so one answer must stay
  // behind and the other must leave.
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@name @other]>>',
    A: `/Annots[@name @other ${marks.join()}]`,
    name: text('nom', '/V(Dupont)'),
    other: text('ville', '/V(Lyon)').replace('0 0 9 9', '20 0 29 9'),
    mark: '<</Type/Annot/Subtype/Redact/Rect[0 0 9 9]>>',
  });
  await open('/a.pdf', file);
  mark(app);
  // One path for each of the two exports, in the order in which they ask.
  picks.push('/a.json', '/t.csv');
  app.command('exportFormData');
  await answer('1 d’entre eux n’en feront pas partie : ils sont sous des zones à caviarder.', 'Enregistrer…');
  await vi.waitFor(() => expect(said()).toBe('Données enregistrées : /a.json'));
  expect(written('/a.json')).toContain('Lyon');
  expect(written('/a.json')).not.toContain('Dupont');
  await idle();

  app.command('collectFormData');
  // Nothing is picked here: the open document is in the list already.
  await answer('1 formulaire(s)', 'Exporter…');
  await vi.waitFor(() => expect(said()).toContain('1 réponse n’en fait pas partie'));
  // The marked field loses its column as well, so not even its name is in the table.
  expect(written('/t.csv')).toBe('Fichier;ville\r\na.pdf;Lyon\r\n');
});

// The slice stays null, so the dialog with the counts does not open.
test('a document without fields is told to have nothing to export', async () => {
  const { app, open, said } = play();
  await open('/a.pdf', handmade('A'));
  app.command('exportFormData');
  await vi.waitFor(() => expect(said()).toBe('Ce document ne contient aucun champ à exporter.'));
  expect(app.get(formDataUi).exported).toBeNull();
});

// Opening works, as no password is needed, but the permissions lack the filling of forms, and the
// answers stay empty.
test('where the author forbids to fill in, nothing is imported', async () => {
  const { app, open, state, said } = play();
  await open('/a.pdf', await protect(''));
  app.command('importFormData');
  await vi.waitFor(() => expect(said()).toContain('n’autorise pas « Importer les données »'));
  expect(state().extras.formValues).toEqual({});
});

// Five files in the folder: a plain form, one with restrictions, one that asks for a password, one
// that is no PDF, and a temporary one.
test('a folder of forms becomes one table, which says what it lacks', async () => {
  const { app, files, picks, opened, said, written } = play();
  files.set('/retours/a.pdf', FORM);
  files.set('/retours/droits.pdf', await protect(''));
  files.set('/retours/code.pdf', await protect('x'));
  files.set('/retours/faux.pdf', new TextEncoder().encode('rien'));
  files.set('/retours/~$a.pdf', FORM);
  picks.push('/t.csv');
  app.command('collectFormData');
  await answer('plusieurs', 'Ajouter un dossier…');
  // Four, since '~$a.pdf' is left out. The subfolders then bring a.pdf once more, which adds
  // nothing, and the message about the closed folder.
  await answer('4 formulaire(s)', 'Dossier et sous-dossiers…');
  await answer('1 dossier laissé de côté, faute de pouvoir le lire : fermé.', 'Exporter…');
  await vi.waitFor(() =>
    expect(said()).toBe('2 formulaire(s) exporté(s) vers /t.csv ; non lus : code.pdf (protégé), faux.pdf (illisible).'),
  );
  // Restrictions do not keep a form from being read. The password field has no column, the
  // unticked box reads 'Non', and 12.5 gets a decimal comma.
  expect(written('/t.csv')).toBe('Fichier;nom;lu;dossier\r\na.pdf;Dupont;Non;12,5\r\ndroits.pdf;Dupont;Non;12,5\r\n');
  expect(opened).toEqual(['/t.csv']);
});

// The stored total is 0 although the answer it sums up is 10.
test('a table has the sums that another program left undone; a form takes but its first row', async () => {
  const { app, open, files, picks, chosen, said, written, idle } = play();
  const leave = handmade('A', {
    catalog: '/AcroForm<</Fields[@taken @sum]>>',
    A: '/Annots[@taken @sum]',
    taken: text('pris', '/V(10)'),
    sum: text('total', '/V(0)/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("SUM", new Array\\("pris"\\)\\);)>>>>'),
  });
  // A copy, so that `leave` is still whole when it is opened further down, whatever reading does
  // to the bytes of this one.
  files.set('/retours/a.pdf', leave.slice());
  files.set('/retours/imprimé.pdf', handmade('A'));
  picks.push('/t.csv');
  app.command('collectFormData');
  await answer('plusieurs', 'Ajouter un dossier…');
  await answer('2 formulaire(s)', 'Exporter…');
  await vi.waitFor(() => expect(said()).toMatch(/imprimé\.pdf \(sans champ\)\. Calculs refaits.* : a\.pdf\.$/));
  // The total is 10, not the stored 0, and the form without fields keeps a row with empty cells.
  expect(written('/t.csv')).toBe('Fichier;pris;total\r\na.pdf;10;10\r\nimprimé.pdf;;\r\n');
  await idle();

  await open('/vide.pdf', leave);
  chosen.push('/t.csv');
  app.command('importFormData');
  // The table written above has two rows, so one was skipped and the message speaks of 2.
  await vi.waitFor(() => expect(said()).toContain('les réponses de 2 formulaires : seules celles de sa première'));
});
