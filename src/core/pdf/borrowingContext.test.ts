import { expect, test } from 'vitest';
import { borrowingContext } from './borrowingContext';
import { emptyDocument } from './emptyDocument';
import { borrow } from './lentObjects';
import { dictAt, listAt, nameAt, numbersAt, setEntry } from './objects';
import { openPdf } from './openPdf';
import { type PDFDict, PDFDocument, PDFPageLeaf } from './pdflib';
import { savePdf } from './savePdf';
import { writePageTree } from './writePageTree';

test('a borrowed font is changed in one document, and stays as it is in the file and in the others', async () => {
  const { context } = await PDFDocument.create();
  const widths = context.register(context.obj([500, 600]));
  const font = context.register(context.obj({ Type: 'Font', BaseFont: 'Lent', Widths: widths }));

  async function savedWith(change?: (font: PDFDict) => void) {
    const out = emptyDocument(borrowingContext(context));
    expect([borrow(out.context, font), borrow(out.context, widths)]).toEqual([true, false]);
    setEntry(out.catalog, 'Kept', font);
    change?.(out.context.lookup(font) as PDFDict);
    const page = PDFPageLeaf.withContextAndParent(out.context, out.context.nextRef());
    writePageTree(out, [out.context.register(page)]);
    const { catalog } = await openPdf(await savePdf(out));
    const saved = dictAt(catalog, 'Kept');
    return [nameAt(saved, 'BaseFont'), numbersAt(saved, 'Widths')];
  }

  expect(await savedWith(dict => setEntry(dict, 'BaseFont', 'Changed'))).toEqual(['Changed', [500, 600]]);
  expect(await savedWith()).toEqual(['Lent', [500, 600]]);
});

test('a lent object is saved however many references it has', async () => {
  const { context } = await PDFDocument.create();
  const glyph = context.register(context.obj([500]));
  const font = context.register(context.obj({ Type: 'Font', Glyphs: Array(150_000).fill(glyph) }));
  const out = emptyDocument(borrowingContext(context));
  borrow(out.context, font);
  setEntry(out.catalog, 'Kept', font);
  const page = PDFPageLeaf.withContextAndParent(out.context, out.context.nextRef());
  writePageTree(out, [out.context.register(page)]);
  const { catalog } = await openPdf(await savePdf(out));
  expect(listAt(dictAt(catalog, 'Kept'), 'Glyphs')).toHaveLength(150_000);
});
