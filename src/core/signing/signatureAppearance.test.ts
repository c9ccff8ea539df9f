import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { liberationSans } from '../../../test/fixtures/liberationSans';
import { pdfReaders } from '../../../test/pdfReaders';
import { joinBytes } from '../../shared/joinBytes';
import { rectAroundCenter } from '../geometry/viewGeometry';
import { pngFile } from '../pdf/pngFile';
import { latin1 } from '../pdf/strings';
import { setFontSource } from '../systemFonts/systemFonts';
import { appearanceLayout } from './appearanceLayout';
import { prepareSignature, type Signer } from './prepareSignature';
import { DEFAULT_SIGNATURE_LOOK, type SignatureLookOptions, type SignatureRequest } from './request';
import type { SignatureLines } from './signatureLines';

const SIGNER: Signer = { name: 'Łukasz Rivière', email: 'l@x.fr', date: new Date(2026, 2, 21, 9, 5), reserved: 10 };
const SIZE = { width: 170, height: 90 };

/** Black, clear in its right half. */
const ink = pngFile(
  8,
  4,
  { bytes: new Uint8Array(32), count: 1 },
  new Uint8Array(32).map((_, at) => (at % 8 < 4 ? 255 : 0)),
);

function withFonts() {
  const file = { bytes: liberationSans(), subset: true };
  setFontSource(
    async () => file,
    async () => [file],
  );
  onTestFinished(() => setFontSource(null));
}

async function signed(objects: Record<string, string>, rotation: number, request: Partial<SignatureRequest> = {}) {
  withFonts();
  const visible = { page: 0, rect: rectAroundCenter([150, 100], SIZE.width, SIZE.height, rotation) };
  const pdf = handmade('A', { A: `/Rotate ${rotation}`, Atext: '<<>> stream ', ...objects });
  const { file, update } = await prepareSignature({ pdf, visible, ...request }, SIGNER);
  return pdfReaders(joinBytes([file, update]));
}

test('a signature looks the same on a page that is turned', async () => {
  /** Rows of the middle of the page, in which the whole signature lies. */
  const middle = async (rotation: number) => {
    const { width, greys } = (await signed({}, rotation, { image: ink, reason: 'Accord' })).picture(1);
    const height = greys.length / width;
    const [left, top] = [Math.round(width / 2) - 180, Math.round(height / 2) - 95];
    return Array.from({ length: 190 * 360 }, (_, at) => {
      const dark = (greys[(top + Math.floor(at / 360)) * width + left + (at % 360)] as number) < 128;
      return dark ? at : -1;
    }).filter(at => at >= 0);
  };
  const upright = await middle(0);
  expect(upright.length).toBeGreaterThan(3000);
  for (const rotation of [90, 180, 270]) {
    const turned = new Set(await middle(rotation));
    // Edges may fall between other pixels.
    const around = [-360, 0, 360].flatMap(row => [row - 1, row, row + 1]);
    expect(upright.filter(at => !around.some(step => turned.has(at + step)))).toEqual([]);
  }
});

test.each(['the page itself', 'no part of the pages'])(
  'a signature is drawn on a page above which stands %s',
  async above => {
    const whole = latin1(handmade('A', { A: '/MediaBox[0 0 300 200]' }));
    const number = (type: string) => whole.match(`(\\d+) 0 obj\n<</Type/${type}/`)?.[1];
    const parent = `/Parent  ${number(above === 'the page itself' ? 'Page' : 'Catalog')} 0`;
    const pdf = Buffer.from(whole.replace(/\/Parent {2}\d 0/, parent), 'latin1');
    const visible = { page: 0, rect: [20, 20, 190, 110] } as const;
    const { file, update } = await prepareSignature({ pdf, visible }, { ...SIGNER, name: 'Ada' });
    expect(pdfReaders(joinBytes([file, update])).pages()[0]).toContain('Ada');
  },
);

test.each([1, 2])('PDF/A-%i stays what it is: every font is in the file', async part => {
  const xmp = `<</Type/Metadata/Subtype/XML>> stream <rdf:Description><pdfaid:part>${part}</pdfaid:part></rdf:Description>`;
  const look = { ...DEFAULT_SIGNATURE_LOOK, logo: ink };
  const objects = { catalog: '/Metadata @xmp', xmp, resources: '<<>>', font: 'null' };
  const { fonts, pages, everything } = await signed(objects, 0, { image: ink, look });
  expect(pages()).toEqual(['Signé numériquement par\n\nŁukasz Rivière\nDate : 21/03/2026 à 09:05']);
  expect(fonts().map(line => line.split(/\s+/).at(-5))).toEqual(['yes', 'yes']);
  // Of these, PDF/A-1 allows none.
  expect(/\/SMask|\/ca /.test(everything())).toBe(part === 2);
});

const shown = (size: typeof SIZE, lines: Partial<SignatureLines>, look: Partial<SignatureLookOptions> = {}) => {
  const { name, date } = SIGNER;
  const layout = appearanceLayout(size, { name, date, ...lines }, { ...DEFAULT_SIGNATURE_LOOK, ...look }, {});
  return layout.texts.map(({ pieces }) => pieces.map(({ text }) => text).join(''));
};

test('a long reason goes on in further lines, and ends where there is no room', () => {
  const reason = 'Approbation du procès-verbal du conseil municipal du 12 mars 2026';
  const only = { label: false, name: false, date: false };
  expect(shown(SIZE, { reason }, { nameGraphic: true }).slice(-3)).toEqual([
    'Motif : Approbation du',
    'procès-verbal du conseil',
    'municipal du 12 mars 2026',
  ]);
  expect(shown({ width: 60, height: 12 }, { reason }, only)).toEqual(['Motif : Approbation du procè…']);
  expect(
    shown(SIZE, { name: '', email: 'a@b.fr', reason: ' ' }, { ...only, name: true, distinguishedName: true }),
  ).toEqual(['Signataire', 'Nom distinctif : CN=Signataire, E=a@b.fr']);
});
