/*
 * Plays the properties dialog against a small PDF made by hand: tests open it by its command, use
 * its controls by their visible labels, and often save and read the written bytes back. `play`
 * sets up the application with one open document and returns the helpers, and its `open` gives
 * those that work inside one opened dialog. What is expected is therefore mostly seen from
 * outside, in the page or in the saved file.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { readInfo } from '../../../core/metadata/storedInfo';
import { openPdf } from '../../../core/pdf/openPdf';
import { propertiesFeature } from './feature';

/**
 * Two pages, with values chosen for the tests: a language missing from the list, a two-column
 * layout with a cover page, a font that is not embedded and two custom properties. `#20` is a
 * space in a PDF name, so the second one is called "Date envoi".
 */
const FILE = handmade('A B', {
  catalog: '/Lang(fr-CA)/PageLayout/TwoColumnRight',
  info: '/Title(Plan)/Service(RH)/Date#20envoi(lundi)',
  A: '/Resources<</Font<</H<</Subtype/Type1/BaseFont/Helvetica>>>>>>',
});

async function play(bytes = FILE) {
  // Gives the real size of the stored bytes, since the facts are read again from the saved file
  // when its size differs from that of the opened one. `played` is declared below, which works
  // because this runs after it is set.
  const fileInfo = async (paths: string[]) =>
    paths.map(path => ({ size: played.files.get(path)?.length ?? 0, modified: 0 }));
  const played = playDocuments([propertiesFeature], { listFonts: async () => [], fileInfo });
  const { app, files, idle, state } = played;
  await played.open('/a.pdf', bytes);

  async function open() {
    app.command('properties');
    // The facts arrive after the dialog. The full path is among them, so its presence shows they
    // are there; `waitFor` tries again as long as this throws.
    const dialog = await vi.waitFor(() => {
      const shown = document.querySelector('.document-properties');
      if (!shown?.textContent?.includes('/a.pdf')) throw new Error('its facts are not there');
      return shown;
    });
    const button = (label: string) =>
      [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === label) as HTMLButtonElement;
    // Matches the text of the label's first child, not of the whole label, which would include the
    // options of a list. It gives undefined for a field that isn't there, and tests rely on that.
    const field = <Control extends HTMLInputElement | HTMLSelectElement>(label: string) =>
      [...dialog.querySelectorAll('label')]
        .find(({ firstElementChild }) => firstElementChild?.textContent === label)
        ?.querySelector<Control>('input, select') ?? undefined;
    return {
      dialog,
      field,
      press: (label: string) => flushSync(() => button(label).click()),
      write: (label: string, text: string) => type(field<HTMLInputElement>(label) as HTMLInputElement, text),
      chosen(label: string) {
        const list = field<HTMLSelectElement>(label);
        return list?.options[list.selectedIndex]?.textContent;
      },
      // Picks an option by its text. React hears the change through an event that bubbles, and
      // `flushSync` has the result rendered before the next step looks at it.
      choose(label: string, option: string) {
        const list = field<HTMLSelectElement>(label) as HTMLSelectElement;
        list.value = [...list.options].find(({ textContent }) => textContent === option)?.value ?? '';
        flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
      },
      names: () => [...dialog.querySelectorAll<HTMLInputElement>('[aria-label=Nom]')],
    };
  }
  // Saves by the command, waits until the work is done, then parses the written bytes: the result
  // is what the file holds, not what the state says.
  async function saved() {
    app.command('save');
    await idle();
    const written = files.get('/a.pdf') as Uint8Array;
    return readInfo(await openPdf(written), written);
  }
  return { app, state, open, saved };
}

test('what is changed comes into the file, all else stays, and a language can be taken away', async () => {
  const { open, saved, state } = await play();
  const first = await open();
  first.press('Appliquer');
  // Applying an untouched dialog must leave the document unchanged, or a signed one would lose its
  // signatures.
  expect(state().dirty).toBe(false);

  const { write, choose, press } = await open();
  await write('Titre', 'Plan de l’école');
  choose('Langue du document', 'Non précisée');
  // The file has 'TwoColumnRight'. Just the layout is changed, so the cover page stays and
  // 'TwoPageRight' is expected below.
  choose('Disposition des pages', 'Page double');
  press('Appliquer');
  // `language` is not listed although the file had one: `toEqual` treats undefined as absent, so a
  // code still there would fail the test.
  expect(await saved()).toEqual({
    title: 'Plan de l’école',
    author: '',
    subject: '',
    keywords: '',
    custom: { Service: 'RH', 'Date envoi': 'lundi' },
    pageLayout: 'TwoPageRight',
    pdfVersion: undefined,
  });
});

test('a click beside the dialog closes it only while nothing has been changed in it', async () => {
  const { open } = await play();
  const { dialog, write } = await open();
  const clickBeside = () =>
    flushSync(() => {
      // The three events of a real click, sent to the dialog's parent and so beside the dialog
      // itself.
      for (const name of ['mousedown', 'mouseup', 'click']) {
        dialog.parentElement?.dispatchEvent(new MouseEvent(name, { bubbles: true }));
      }
    });
  await write('Titre', 'Plan de l’école');
  clickBeside();
  expect(dialog.isConnected).toBe(true);
  // "Plan" is the title the file came with. The draft is a new object all the same, so the dialog
  // still counts as changed and stays.
  await write('Titre', 'Plan');
  clickBeside();
  expect(dialog.isConnected).toBe(true);
});

test('a language code is typed to its end, though a listed one is its beginning', async () => {
  const { open } = await play();
  const { field, write, choose, chosen } = await open();
  expect([chosen('Langue du document'), field('Code de langue')?.value]).toEqual(['Autre (code de langue)', 'fr-CA']);
  choose('Langue du document', 'Allemand');
  expect(field('Code de langue')).toBeUndefined();
  // Choosing "other" keeps the present code as a start. "de-DE" is listed, so the field shows here
  // because typing has begun, not because the code is unknown.
  choose('Langue du document', 'Autre (code de langue)');
  expect(field('Code de langue')).toMatchObject({ value: 'de-DE' });
  expect(document.activeElement).toBe(field('Code de langue'));
  // The empty text and "br" are both in the list and must not close the field, whether "br" is
  // reached on the way to "br-FR" or on the way back.
  for (const text of ['', 'br', 'br-FR', 'br']) {
    await write('Code de langue', text);
    expect(field('Code de langue')?.value).toBe(text);
  }
  // Leaving the field ends the typing, and as "br" is listed, the list takes over again.
  field('Code de langue')?.blur();
  await vi.waitFor(() => expect(chosen('Langue du document')).toBe('Breton'));
  expect(field('Code de langue')).toBeUndefined();
});

test('a property with the name of another is not applied, and neither is lost', async () => {
  const { open, saved } = await play();
  const { dialog, press, names } = await open();
  press('Personnalisé');
  press('Ajouter une propriété');
  // The file brings two properties, so the added one is the third; it has the focus at once.
  const name = names()[2] as HTMLInputElement;
  expect(document.activeElement).toBe(name);
  // The clash is not announced while the name is being typed, but is there after the attempt to
  // apply.
  await type(name, 'Service');
  expect(dialog.querySelector('[role=alert]')).toBeNull();
  flushSync(() => name.blur());
  press('Appliquer');
  expect(dialog.querySelector('[role=alert]')?.textContent).toContain('« Service » est déjà pris');

  // The space at the end is meant: the name expected in the file has none.
  await type(name, 'N° de service ');
  name.focus();
  // Enter in the name leads on to the value, which the test then fills through whatever has the
  // focus.
  name.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Valeur');
  await type(document.activeElement as HTMLInputElement, 'Voirie');
  press('Appliquer');
  expect((await saved()).custom).toEqual({ Service: 'RH', 'Date envoi': 'lundi', 'N° de service': 'Voirie' });
});

test('after a save the facts are those of the new file', async () => {
  const { app, open, saved, state } = await play();
  const fact = (dialog: Element, term: string) =>
    [...dialog.querySelectorAll('dt')].find(({ textContent }) => textContent === term)?.nextSibling?.textContent;
  const { dialog, choose, press } = await open();
  // The handmade file names no producer, hence the dash; after the save one is there.
  expect([fact(dialog, 'Version PDF'), fact(dialog, 'Producteur')]).toEqual(['1.7', '—']);
  choose('Version PDF à l’enregistrement', 'PDF 1.4 (2001)');
  press('Appliquer');
  // Takes the first of the two pages away, so the reopened dialog must count one page as well as
  // read the new version from disk.
  app.doc.update(pages => pages.slice(1));
  await saved();
  expect(state().dirty).toBe(false);
  const { dialog: again } = await open();
  expect([fact(again, 'Version PDF'), fact(again, 'Pages')]).toEqual(['1.4', expect.stringMatching(/^1 — /)]);
  expect(fact(again, 'Producteur')).toContain('Ostrel PDF');
});

test('the fonts of all its files are listed, with what stands in for them on the screen', async () => {
  const { app, open } = await play();
  // A page whose content draws a letter in Times-Roman, again without an embedded font program.
  const page = '/Contents @text/Resources<</Font<</T<</Type/Font/Subtype/Type1/BaseFont/Times-Roman>>>>>>';
  const bytes = handmade('C', { C: page, text: '<<>> stream BT /T 12 Tf (x) Tj ET' });
  const { pages } = await app.doc.load([{ name: 'b.pdf', bytes }]);
  // The page comes from a second file, so the document now has two sources and the fonts of both
  // must be listed.
  app.doc.update(own => [...own, ...pages]);
  const { dialog, press } = await open();
  press('Polices');
  const rows = () =>
    [...dialog.querySelectorAll('tbody tr')].map(row => [...row.children].map(cell => cell.textContent));
  await vi.waitFor(() => expect(rows().join()).not.toContain('Lecture…'));
  // The rows are sorted by name. The played computer lists no fonts, and both end with a generic
  // family: sans serif for Helvetica, serif for Times-Roman.
  expect(rows()).toEqual([
    ['Helvetica', 'Type1', 'non', 'police sans empattement par défaut de l’ordinateur'],
    ['Times-Roman', 'Type1', 'non', 'police avec empattement par défaut de l’ordinateur'],
  ]);
});
