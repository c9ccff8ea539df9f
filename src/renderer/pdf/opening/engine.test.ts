/*
 * Opens PDFs built in memory with startPdf and checks what comes of it: the text of a page, its
 * drawing operations, the number of bytes copied, or the error. The large file is written out
 * object by object, because its size decides how startPdf hands it over; the others start from
 * handmade. Each opening that succeeds leaves its destroy to the end of the test, except where
 * destroy itself is tested.
 */
import '../../../../test/engineInNode';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import type { CertificateProtection } from '../../../core/pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { type Envelope, lockForPeople } from '../../../core/protection/people/lockForPeople';
import { textUnder } from '../reading/pageText';
import { type FileBytes, MAX_WHOLE_BYTES, startPdf } from './engine';
import { forEngine } from './readSource';

/**
 * 270 contents of 70,000 bytes make 18,900,000, above the 16,777,216 of MAX_WHOLE_BYTES. With 230
 * pages the file would be copied whole.
 */
const PAGES = 270;

/** Each page is followed by its content, which is longer than a part. */
function longFile() {
  let text = '%PDF-1.4\n';
  const offsets: number[] = [];
  const add = (object: string) => {
    // Taken before the object is added, so that it points at its number. It serves as a byte
    // offset only while the text is plain ASCII.
    offsets.push(text.length);
    text += `${offsets.length} 0 obj\n${object}\nendobj\n`;
  };
  // Objects 1 to 3 come first, so page index 0 is object 4 with its content in 5, and index 269 is
  // object 542. The calls of add must keep this order.
  const pages = Array.from({ length: PAGES }, (_, index) => 4 + 2 * index);
  add('<</Type/Catalog/Pages 2 0 R>>');
  add(`<</Type/Pages/Count ${PAGES}/MediaBox[0 0 300 200]/Kids[${pages.map(number => `${number} 0 R`).join(' ')}]>>`);
  add('<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>');
  for (const number of pages) {
    add(`<</Type/Page/Parent 2 0 R/Resources 3 0 R/Contents ${number + 1} 0 R>>`);
    const content = `BT /F 10 Tf 20 100 Td (no ${number}) Tj ET`.padEnd(70_000);
    add(`<</Length ${content.length}>>\nstream\n${content}\nendstream`);
  }
  // A row of the table has to be 20 bytes long, hence the zeros and the space before the line
  // break.
  const rows = offsets.map(offset => `${String(offset).padStart(10, '0')} 00000 n \n`).join('');
  const table = `xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n${rows}`;
  return new TextEncoder().encode(
    `${text}${table}trailer\n<</Size ${offsets.length + 1}/Root 1 0 R>>\nstartxref\n${text.length}\n%%EOF\n`,
  );
}

test('of a large file only some is copied, though its pages stand far apart', async () => {
  const file = longFile();
  expect(file.length).toBeGreaterThan(MAX_WHOLE_BYTES);
  const copiedFor = async (toRead: FileBytes) => {
    let copied = 0;
    const slice = (begin?: number, end?: number) => {
      const part = toRead.slice(begin, end);
      copied += part.length;
      return part;
    };
    const { pdf, destroy } = await startPdf({ length: toRead.length, slice });
    onTestFinished(destroy);
    expect(await textUnder(pdf, PAGES - 1, [[0, 0, 300, 200]])).toBe(`no ${4 + 2 * (PAGES - 1)}`);
    return copied;
  };
  // The file makes about 72 parts, and four go over unasked: an eighth leaves room for some five
  // more. The twentieth allowed below is less than those four, so sending them twice would fail.
  expect(await copiedFor((await forEngine(file)).bytes)).toBeLessThan(file.length / 8);
  // Each part comes once, also when the engine asks for all of them.
  expect(await copiedFor(file)).toBeLessThan(1.05 * file.length);
});

test.each<Partial<CertificateProtection>>([
  {},
  { scope: 'allButMetadata' },
  { scope: 'attachments' },
  { algorithm: 'AES-128' },
])('the engine reads a file for people with its key: %j', async choice => {
  const recipients = [{ name: 'A', email: '', issuer: '', validTo: '', der: '' }];
  // Hands back each content unencrypted, so no real certificate is needed.
  const seal = async (envelopes: Envelope[]) => envelopes.map(({ content }) => content);
  const lock = await lockForPeople({ recipients, permissions: ALL_PERMISSIONS, ...choice }, seal);
  const locked = await encryptPdf(handmade('Acte'), lock);
  const { bytes, password } = await forEngine(locked, lock.userPassword);
  const { pdf, destroy } = await startPdf(bytes, password);
  onTestFinished(destroy);
  expect(await textUnder(pdf, 0, [[0, 0, 300, 200]])).toBe('Acte');
  // It may lie on the disk for a while.
  if (choice.scope !== 'attachments') await expect(startPdf(bytes)).rejects.toThrow('password');
});

test('a picture larger than memory is left out, and its page is shown', async () => {
  const picture = (side: number) =>
    `<</Subtype/Image/Width ${side}/Height ${side}/BitsPerComponent 8/ColorSpace/DeviceGray>> stream 0`;
  // Bomb has 900,000,000 pixels, more than the 600,000,000 of MOST_IMAGE_PIXELS.
  const file = handmade('A', {
    bomb: picture(30_000),
    small: picture(1),
    Atext: '<<>> stream /Bomb Do /Small Do',
    resources: '<</XObject<</Bomb @bomb/Small @small>>>>',
  });
  const { pdf, destroy } = await startPdf(file);
  onTestFinished(destroy);
  const { argsArray } = await (await pdf.getPage(1)).getOperatorList();
  // One dependency and one painting, of width and height 1: both belong to Small.
  expect(argsArray).toEqual([[expect.any(String)], [expect.any(String), 1, 1]]);
});

test('a document whose worker no longer answers leaves no fonts behind', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const fonts = new Set<FontFace>();
  const { pdf, destroy } = await startPdf(handmade('A'), undefined, {
    ownerDocument: { fonts } as unknown as Document,
  });
  const { fontLoader, messageHandler } = pdf._transport;
  fontLoader.addNativeFontFace({} as FontFace);
  expect(fonts.size).toBe(1);
  // From here on no answer comes, so only the timer in destroy can end its wait.
  messageHandler.sendWithPromise = () => new Promise(() => {});
  // Not awaited yet: it would wait for a faked timer that runs only on the next line.
  const ended = destroy();
  await vi.runAllTimersAsync();
  await ended;
  expect(fonts.size).toBe(0);
});

test('a file whose end is gone gives the pages that are left', async () => {
  const file = handmade('Acte Plan');
  // Cut here, the file has neither its table nor its trailer.
  const end = Buffer.from(file).indexOf('xref');
  const { pdf, destroy } = await startPdf(file.subarray(0, end));
  onTestFinished(destroy);
  expect([await textUnder(pdf, 0, [[0, 0, 300, 200]]), pdf.numPages]).toEqual(['Acte', 2]);
  await expect(startPdf(file.subarray(0, 30))).rejects.toThrow('Invalid PDF');
});
