import { beforeEach, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { pdfReaders } from '../../../../test/pdfReaders';
import { PRINT_STANDARDS, STANDARD_INFO } from '../../metadata/standard';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { cmykProfile, srgbProfile } from '../../standards/colors/ownProfiles';
import { finishPdfX } from '../../standards/copies/finishPdfX';
import { inspect } from '../../standards/inspection/inspection';
import { checkPrintStandard } from '../../standards/reports/checkPrintStandard';
import { setFontSource } from '../../systemFonts/systemFonts';
import { exportStandard } from './exportStandard';

beforeEach(() => {
  setFontSource(async family => (family === 'Liberation Sans' ? { bytes: liberationSans(), subset: true } : null));
  return () => setFontSource(null);
});

const NOW = new Date('2026-03-04T05:06:07Z');
const poster = handmade('Affiche Dos', {
  catalog: '/OutputIntents[<</S/GTS_PDFA1>>]/Names<</JavaScript<</Names[(a)@script]>>>>',
  script: '<</S/JavaScript/JS(app.beep\\(\\))>>',
  Affiche: '/CropBox[10 10 290 190]/Annots[@link]',
  link: '<</Subtype/Link/F 4/Border[0 0 0]/Rect[20 20 90 90]/Dest[@Dos/Fit]>>',
  Dos: '/ArtBox[20 20 280 180]',
});

/** Of a printer that takes colours of light. */
function rgbPrinter() {
  const profile = srgbProfile();
  profile.set(new TextEncoder().encode('prtr'), 12);
  return profile;
}

test.each(PRINT_STANDARDS.filter(standard => standard !== 'USPTO'))('a copy in %s is one', async standard => {
  const { bytes, report } = await exportStandard(poster, standard, 'Fête & <co>', NOW);
  expect(report.issues.filter(issue => !issue.includes('FOGRA39'))).toEqual([]);
  const trims = standard === 'E-1' ? [] : ['Format fini (TrimBox) défini sur 1 page(s)'];
  expect(report.fixed).toEqual(expect.arrayContaining(['1 script(s) retiré(s)', ...trims]));
  const seen = inspect(await openPdf(bytes), { file: bytes });
  expect(checkPrintStandard(seen, standard)).toMatchObject({ highest: STANDARD_INFO[standard].label });
  expect(pdfReaders(bytes).everything()).toContain('te &#38; &#60;co');
});

test('colours of light get a profile, or are named where a printer takes none', async () => {
  const red = handmade('A', { Atext: '<<>> stream 1 0 0 rg 0 0 9 9 re f' });
  const copies = await Promise.all(
    (['X-1a', 'X-3', 'X-4'] as const).map(standard => exportStandard(red, standard, 'A')),
  );
  const verdicts = copies.map(async ({ bytes, report }) => {
    const { highest } = checkPrintStandard(inspect(await openPdf(bytes), { file: bytes }), report.standard as 'X-3');
    return [report.issues.length, highest];
  });
  expect(await Promise.all(verdicts)).toEqual([
    [1, undefined],
    [0, 'PDF/X-3:2003'],
    [0, 'PDF/X-4'],
  ]);
});

test('the patent office gets flat pages of its size, and hears of the others', async () => {
  const { report } = await exportStandard(handmade('A'), 'USPTO', '');
  expect(report.issues).toEqual([
    'Le document n’a pas de titre (Fichier › Propriétés).',
    'Pages qui ne sont ni au format Lettre US ni A4 en portrait : 1',
  ]);
});

test('a profile that describes no way of printing is refused', async () => {
  const copy = (bytes: Uint8Array, standard: 'X-1a' | 'X-4') =>
    exportStandard(poster, standard, 'A', NOW, { profile: { bytes, name: ' Presse ' } });
  await expect(copy(srgbProfile(), 'X-4')).rejects.toThrow('pas un profil d’impression');
  await expect(copy(rgbPrinter(), 'X-1a')).rejects.toThrow('PDF/X-1a imprime en CMJN');
  expect((await copy(rgbPrinter(), 'X-4')).report.fixed).toContain('Profil de sortie « Presse » incorporé');
  expect((await copy(cmykProfile(), 'X-1a')).report.fixed).toContain('Profil de sortie « Presse » incorporé');
});

test('colours of light in a form are named in PDF/X-1a', async () => {
  const pdf = handmade('A', {
    resources: '<</Font<</F @font>>/XObject<</Form @form>>>>',
    form: '<</Subtype/Form/BBox[0 0 9 9]>> stream 1 0 0 rg 0 0 9 9 re f',
    Atext: '<<>> stream /Form Do',
  });
  const { report } = await exportStandard(pdf, 'X-1a', 'A', NOW);
  expect(report.issues).toEqual([expect.stringContaining('Couleurs RVB présentes')]);
});

test('the index of a document stays out of its copies', async () => {
  const { save } = await opened(poster);
  const embeddedIndex = { created: '', pageIds: [], content: { pages: [] } };
  const { bytes } = await save(undefined, { embeddedIndex }, { standard: { standard: 'X-1a' } });
  expect(pdfReaders(bytes).everything()).not.toContain('EmbeddedFile');
});

test('a PDF/A copy becomes plain PDF/X-4', async () => {
  const doc = await openPdf(poster);
  const facts = { title: 'A', author: '', subject: '', keywords: '', creator: '', producer: '' };
  await finishPdfX(doc, { ...facts, created: NOW, modified: NOW });
  const file = pdfReaders(await savePdf(doc)).everything();
  expect(file).toMatch(/^%PDF-1\.6/);
  expect(file).toMatch(/\/GTS_PDFX\b[\s\S]*pdfxid:GTS_PDFXVersion>PDF\/X-4</);
  expect(file).not.toMatch(/GTS_PDFA1|pdfaid/);
});
