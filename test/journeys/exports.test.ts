/*
 * Exports one filled form to eight files and searches each for words that must be there and words
 * that must not. The document is built so that every unwanted word belongs to another kind of
 * content to be left out. Three files come from the conversion tab and five from saving under a
 * name with another ending. Both ways ask about the redaction mark before anything is written, and
 * a message with the file's path tells that it is done. The files are read only after all exports
 * are finished.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** All texts of a file, and of those that are packed in it. */
function everythingIn(path: string) {
  const bytes = new Uint8Array(readFileSync(path));
  // Names that end in x, such as docx, xlsx and pptx, and those in xps are zip archives and are
  // unpacked. The txt, rtf and wpd files are read as they are.
  const parts = /(x|xps)$/.test(path) ? Object.values(unzipSync(bytes)) : [bytes];
  return parts.map(part => strFromU8(part)).join('\n');
}

test('a filled form leaves in each format, without what is hidden, secret or marked for redaction', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  // Dupont is written at 20, 100 (160 less 60), within the mark that spans 10 to 140 and 90 to
  // 120. Cachette lies in a layer that is switched off; the fields and the note carry the other
  // words.
  writeFileSync(
    at('acte.pdf'),
    handmade('Acte', {
      Actetext: `<<>> stream BT /F 14 Tf 20 160 Td (Contrat signe) Tj 0 -60 Td (Dupont) Tj ET
        /OC /L BDC BT /F 14 Tf 150 160 Td (Cachette) Tj ET EMC BT /F 14 Tf 320 160 Td (Dehors) Tj ET`,
      Acte: '/Annots[@field @unseen @password @mark @note]',
      resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
      layer: '<</Type/OCG/Name(Notes)>>',
      field: '<</Type/Annot/Subtype/Widget/FT/Tx/T(ville)/F 4/Rect[20 20 200 44]/DA(/Helv 12 Tf 0 g)>>',
      unseen: '<</Type/Annot/Subtype/Widget/FT/Tx/T(suivi)/V(Invisible)/F 2/Rect[20 50 90 70]/DA(/Helv 12 Tf 0 g)>>',
      password:
        '<</Type/Annot/Subtype/Widget/FT/Tx/T(code)/Ff 8192/V(Sesame)/F 4/Rect[210 50 290 70]/DA(/Helv 12 Tf 0 g)>>',
      note: '<</Type/Annot/Subtype/Text/Rect[200 100 220 120]/Contents(Remarque)>>',
      mark: '<</Subtype/Redact/Rect[10 90 140 120]>>',
      catalog: `/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>
        /AcroForm<</Fields[@field @unseen @password]/DA(/Helv 12 Tf 0 g)/DR<</Font<</Helv @font>>>>>>`,
    }),
  );
  const program = await shareProgram(at('acte.pdf'));
  const page = await program.pageShowing('Ce document contient 1 marque');
  // The typed value is not in the file on the disk, so finding it in an export proves that the
  // current state is exported. Tab then leaves the field.
  await page.locator('.viewer input').first().fill('Besancon');
  await page.keyboard.press('Tab');

  const agree = () =>
    page.getByRole('dialog', { name: 'Caviardage' }).getByRole('button', { name: 'Enregistrer' }).click();
  async function choosePlace(name: string) {
    const picker = await program.fileDialog();
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(at(name));
    await clickToClose(picker.getByRole('button', { name: 'Enregistrer' }));
  }
  await page.getByRole('tab', { name: 'Conversion', exact: true }).click();
  for (const [command, name] of [
    ['MS Word', 'acte.docx'],
    ['Texte', 'acte.txt'],
    ['Excel', 'acte.xlsx'],
  ] as const) {
    await page.getByRole('button', { name: command, exact: true }).first().click();
    // Otherwise the produced file would be opened after the conversion.
    await page.getByLabel('Ouvrir le fichier produit').uncheck();
    await page.getByRole('button', { name: 'Convertir…' }).click();
    // Here the question about redaction comes before the file dialog. When saving under another
    // name below, it comes after, so the two calls change places.
    await agree();
    await choosePlace(name);
    await page.getByText(at(name)).waitFor();
  }
  // These stored choices select another way of writing Word, PowerPoint and XPS files than a plain
  // export, so those ways are searched too.
  await page.evaluate(() => {
    localStorage.setItem('quorvin-pdf.wordExport', '{"layout":"exact"}');
    localStorage.setItem('ostrel.conversion.powerpoint', '{"editable":true}');
    localStorage.setItem('ostrel.conversion.xps', '{"xpsText":true}');
  });
  const others = ['sous.docx', 'sous.pptx', 'sous.xps', 'sous.rtf', 'sous.wpd'];
  for (const name of others) {
    await page.keyboard.press('Control+Shift+S');
    await choosePlace(name);
    await agree();
    await page.getByText(at(name)).waitFor();
  }

  for (const name of ['acte.docx', 'acte.txt', 'acte.xlsx', ...others]) {
    const text = everythingIn(at(name));
    // The wanted words are checked as well, because an empty file would pass the search for
    // unwanted ones. They are plain ASCII, so accents cannot hide a match.
    for (const word of ['Contrat', 'Besancon']) expect(text).toContain(word);
    expect(text).not.toMatch(/Dupont|Cachette|Dehors|Invisible|Sesame|Remarque/);
  }
});
