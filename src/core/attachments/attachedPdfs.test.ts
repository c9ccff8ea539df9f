import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../test/pdfReaders';
import { latin1, latin1Bytes } from '../pdf/strings';
import { openAttachedPdfs } from './attachedPdfs';

const portfolio = (collection = '/Collection<</Sort<</S/FileName/A false>>>>') =>
  handmade('A', {
    catalog: `${collection}/Names<</EmbeddedFiles<</Names[(a)@a(b)@b(c)@note]>>>>`,
    a: '<</F(a.pdf)/Desc(Acte)/EF<</F @aData>>>>',
    aData: '<</Params<</Size 1/ModDate(D:2020)>>>> stream a',
    b: '<</F(b.PDF)/EF<</F @bData>>>>',
    bData: '<<>> stream b',
    note: '<</F(note.txt)/EF<</F @noteData>>>>',
    noteData: '<<>> stream note',
  });

test('the PDFs of a portfolio come in its order, and go back to their places', async () => {
  const attached = await openAttachedPdfs(portfolio());
  const pdfs = await attached.inPortfolio();
  expect(pdfs?.map(({ path }) => path)).toEqual(['b.PDF', 'a.pdf']);
  expect(attached.list().map(({ name }) => name)).toEqual(['a.pdf', 'b.PDF']);

  attached.replace(0, latin1Bytes('changed'));
  const again = await openAttachedPdfs(await attached.save());
  expect([0, 1].map(rank => latin1(again.read(rank) ?? new Uint8Array()))).toEqual(['changed', 'b']);
});

test('what is no portfolio, or is protected, is not opened as one', async () => {
  const plain = await openAttachedPdfs(portfolio(''));
  expect([await plain.inPortfolio(), plain.list().length]).toEqual([undefined, 2]);
  const closed = await openAttachedPdfs(protectedByQpdf(portfolio(), '', ['256']));
  expect(await closed.inPortfolio()).toBeUndefined();
});
