import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { activeCommands } from '../batch/activeCommands';
import type { FileOrder } from '../batch/building/fileToBuild';
import { openAndBuild } from '../batch/building/openAndBuild';
import { type BuildPass, passesOf } from '../batch/passes';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../decorations/watermark';
import { latin1 } from '../pdf/strings';
import { DEFAULT_REDACTION_STYLE } from '../redaction/coverStyle';
import { DEFAULT_TYPE } from '../reduction/optimizeChoice';
import { openNumbered } from './openNumbered';

const SETTINGS = {
  ...DEFAULT_HEADER_FOOTER,
  header: { ...EMPTY_BAND, left: '{title} {page}/{pages}' },
  footer: { ...EMPTY_BAND, right: '{bates}' },
};
const WANTED = { settings: SETTINGS, shrink: false, portfolios: false, before: 10, number: 1 };

test('a page is shown as the job writes it', async () => {
  const pages = { A2: '/Rotate 90', A3: '/CropBox[10 20 200 190]', A4: '/MediaBox[0 0 200 300]/Rotate 180' };
  const plain = await opened(handmade('A1 A2 A3 A4', pages));
  const objects = [
    { id: 'box', kind: 'shape', shape: 'rectangle', rect: [9, 9, 40, 40], rotation: 0, opacity: 1, width: 2 },
  ] as const;
  const watermark = { ...DEFAULT_WATERMARK, text: 'PROJET {page}', size: 20, angle: 0, range: { from: 2, to: 3 } };
  const { bytes } = await plain.save([0, plain.page(1, { objects }), 2, 3], {
    headerFooter: { ...DEFAULT_HEADER_FOOTER, footer: { ...EMPTY_BAND, left: 'ANCIEN' } },
    watermark,
  });

  const preview = await openNumbered('Acte.pdf', bytes);
  for (const shrink of [false, true]) {
    const options = { output: 'pdf', headerFooter: SETTINGS, shrink } as const;
    const order: FileOrder = {
      name: 'Acte.pdf',
      options,
      isLast: true,
      shrinks: shrink,
      pass: (passesOf(undefined, activeCommands(options)) as BuildPass[])[0] as BuildPass,
      own: {
        redactionStyle: DEFAULT_REDACTION_STYLE,
        author: '',
        identity: { stampModel: 'date' },
        tagLayout: false,
        images: { color: DEFAULT_TYPE, gray: DEFAULT_TYPE },
      },
    };
    const job = pdfReaders(
      (await openAndBuild(bytes, undefined, order, { numberPages: async () => 10 }))?.bytes as Uint8Array,
    );
    expect(job.pages()[1]?.split(/\s+/).filter(Boolean).sort()).toEqual([
      '2',
      '2/4',
      'A2',
      'Acte',
      'PROJET',
      'VEXA-000012',
    ]);
    for (const number of [1, 2, 3, 4]) {
      const page = await preview.page({ ...WANTED, shrink, number });
      const shown = pdfReaders(page.bytes);
      const isSame = shown.picture(1).greys.equals(job.picture(number).greys);
      expect([shown.pages(), isSame], `${number}, ${shrink}`).toEqual([[job.pages()[number - 1]], true]);
    }
  }
  const early = await preview.page({ ...WANTED, before: undefined });
  expect(pdfReaders(early.bytes).pages()[0]).not.toContain('VEXA');
});

const holding = (catalog: string, ...files: Uint8Array[]) =>
  handmade('COVER', {
    catalog: `${catalog}/Names<</EmbeddedFiles<</Names[${files.map((_, index) => `(${index})@f${index}`).join(' ')}]>>>>`,
    ...Object.fromEntries(
      files.flatMap((file, index) => [
        [`f${index}`, `<</F(${index}.pdf)/EF<</F @d${index}>>>>`],
        [`d${index}`, `<<>> stream ${latin1(file)}`],
      ]),
    ),
  });
const COLLECTION = '/Collection<</Sort<</S/FileName>>>>';

test('the PDFs of a portfolio count and are shown one after the other, those of inner ones too', async () => {
  const inner = holding(COLLECTION, handmade('C1'), handmade('D1'));
  const file = holding(COLLECTION, handmade('A1 A2'), handmade('B1 B2 B3'), inner, holding(COLLECTION));
  const { facts, page } = await openNumbered('Dossier.pdf', file);
  expect(facts).toEqual({ pages: 1, portfolio: 5, inside: { pages: 8 } });
  const at = async (number: number, portfolios: boolean) => {
    const { bytes, inside } = await page({ ...WANTED, portfolios, number });
    return [...(pdfReaders(bytes).pages()[0]?.split(/\s+/).filter(Boolean) ?? []), inside];
  };
  expect(await at(4, true)).toEqual(['1', '2/3', 'B2', 'VEXA-000014', { pdf: 2, page: 2 }]);
  expect(await at(7, true)).toEqual(['1', '1/1', 'D1', 'VEXA-000017', { pdf: 4, page: 1 }]);
  expect(await at(1, false)).toEqual(['Dossier', '1/1', 'COVER', 'VEXA-000011', undefined]);
});

test('a file that can’t be numbered says why, and counts for nothing', async () => {
  const file = handmade('A1 A2');
  const locked = protectedByQpdf(file, 'secret', ['256']);
  const limited = protectedByQpdf(file, '', ['256', '--modify=none']);
  const factsOf = async (bytes: Uint8Array) => (await openNumbered('a.pdf', bytes)).facts;
  expect(await factsOf(locked)).toEqual({ pages: 0, trouble: expect.stringContaining('mot de passe') });
  expect(await factsOf(limited)).toEqual({ pages: 0, trouble: 'l’auteur de ce document interdit les modifications' });
  expect(await factsOf(new Uint8Array())).toEqual({ pages: 0, trouble: expect.stringContaining('pas un PDF') });
  expect(await factsOf(holding(COLLECTION, file, locked))).toEqual({
    pages: 1,
    portfolio: 2,
    inside: { pages: 0, trouble: expect.stringMatching(/^« 1.pdf » : .*mot de passe/) },
  });
});
