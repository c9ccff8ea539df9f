import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { pdfReaders } from '../../../../test/pdfReaders';
import { openPdf } from '../../pdf/openPdf';
import { pngFile } from '../../pdf/pngFile';
import { xpsToPdf } from '../../xps/xpsToPdf';
import { pagesToXps } from './pagesToXps';
import { xpsTexts } from './xpsTexts';

const image = pngFile(1, 1, { bytes: new Uint8Array([255]), count: 1 });

async function exported({ openXps = false, content = '' }) {
  const [page] = (await openPdf(handmade('one', { onetext: `<<>> stream BT /F 12 Tf ${content} ET` }))).getPages();
  const texts = page && xpsTexts(page);
  return pagesToXps([{ image, width: 300, height: 200, ...(texts && { texts }) }], 'A & B', {
    openXps,
    font: liberationSans(),
  });
}

test('the text of a page lies unseen over its picture, and is read again', async () => {
  const content = '30 150 Td ({b} Largeur) Tj 0 1 -1 0 100 20 Tm (montant) Tj 1 0 0 1 310 20 Tm (beside) Tj';
  const file = await exported({ content });
  const page = strFromU8(unzipSync(file)['Documents/1/Pages/1.fpage'] ?? new Uint8Array());
  expect(page).toContain('Width="400" Height="266.67"');
  expect(page).toContain('OriginX="40" OriginY="66.67" FontRenderingEmSize="16"');
  expect(page).toContain('UnicodeString="{}{b} "');
  expect(page).toContain('RenderTransform="0,-1,1,0,133.33,240"');
  expect(page).not.toContain('beside');

  const { bytes } = await xpsToPdf(file, '');
  expect(pdfReaders(bytes).pages()[0]?.split(/\s+/).sort()).toEqual(['Largeur', 'montant', '{b}']);
});

test.each([
  [false, 'http://schemas.microsoft.com/xps/2005/06'],
  [true, 'http://schemas.openxps.org/oxps/v1.0'],
])('a file without text has no font (OpenXPS: %s)', async (openXps, namespace) => {
  const parts = unzipSync(await exported({ openXps }));
  expect(Object.keys(parts).filter(name => /ttf/.test(name))).toEqual([]);
  expect(strFromU8(parts['[Content_Types].xml'] as Uint8Array)).not.toContain('ttf');
  expect(strFromU8(parts['_rels/.rels'] as Uint8Array)).toContain(`Type="${namespace}/fixedrepresentation"`);
  expect(strFromU8(parts['docProps/core.xml'] as Uint8Array)).toContain('<dc:title>A &amp; B</dc:title>');
});
