import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, outline, widget } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { pdfReaders } from '../../../test/pdfReaders';
import { bookmarksFromOutlines } from '../document/bookmarks';
import type { DocumentExtras } from '../document/extras';
import type { Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { followReplaced, replacedBy } from '../document/replacedBy';
import { readOutline } from '../links/readOutline';
import { sizeStarts } from '../pages/splitting/pageBytes';
import { openPdf } from '../pdf/openPdf';
import type { PageStage, PlacedPage } from './build';
import { measurePages } from './measurePages';
import { PAGE_STAGES } from './pageStages';

type Document = Awaited<ReturnType<typeof opened>>;

/** What is in a file, whatever the numbers of its objects and the time. */
function contentOf(pdf: Uint8Array) {
  const { carries, everything } = pdfReaders(pdf);
  const objects = everything()
    .replace(/^%.*|^\d{10} .*|^startxref\n\d+|\/ID .*|D:20\d+|20\d\d-\d\d-\d\dT[\d:]+/gm, '')
    .replace(/\d+ 0 (R|obj)/g, '');
  return { has: carries(), objects: objects.split('endobj').sort() };
}

async function expectSameAsAlone(
  document: Document,
  lists: readonly (readonly number[])[],
  extras?: Partial<DocumentExtras>,
  pages: Pages = document.pages,
) {
  const parts = lists.map(list => ({ pages: list.map(index => pages[index] as PageRef) }));
  let count = 0;
  for await (const { bytes } of document.buildParts(parts, extras)) {
    const alone = await document.build(parts[count++]?.pages, extras);
    expect(contentOf(bytes)).toEqual(contentOf(alone.bytes));
  }
  expect(count).toBe(lists.length);
}

/** A manual of chapters: groups of fields, tags below tags, names that lead across. */
function manual() {
  const pages = ['A1', 'A2', 'A3', 'A4'];
  const each = (make: (page: string, index: number) => [string, string][]) =>
    Object.fromEntries(pages.flatMap((page, index) => make(page, index)));
  return handmade(pages.join(' '), {
    catalog: `/Outlines @outlines/StructTreeRoot @tags/MarkInfo<</Marked true>>/Dests<</old[@A3/Fit]>>
      /Names<</Dests<</Kids[@names]>>/EmbeddedFiles<</Names[(a)@fileA(b)@fileB]>>>>/AF[@fileA @fileB]
      /AcroForm<</Fields[@form]/XFA(all answers)>>`,
    names: `<</Limits[(A1)(A4)]/Names[${pages.map(page => `(${page})<</D[@${page}/Fit]>>`).join('')}]>>`,
    ...outline([
      ['/Title(Partie)/Dest[@A1/Fit]', ['/Title(Deux)/Dest(A2)', ['/Title(Sous-titre)', ['/Title(Trois)/Dest/old']]]],
      '/Title(Quatre)/A<</S/GoTo/D(A4)/Next<</S/URI/URI(https://a.fr)>>>>',
      '/Title(Web)/A<</S/URI/URI(https://b.fr)>>',
    ]),
    form: `<</T(f)/Kids[${pages.map(page => `@${page}group`).join(' ')} @bare]>>`,
    bare: '<</T(bare)/Parent @form/FT/Tx/V(nowhere)>>',
    tags: '<</Type/StructTreeRoot/K[@document]/ParentTree<</Nums[]>>>>',
    document: `<</S/Document/P @tags/Alt(all)/K[@empty ${pages.map(page => `@${page}section`).join(' ')}]>>`,
    empty: '<</S/Sect/P @document>>',
    fileA: '<</F(a.txt)/EF<</F @dataA>>>>',
    fileB: '<</F(b.txt)/EF<</F @dataB>>>>',
    dataA: '<<>> stream opened by a link',
    dataB: '<<>> stream opened by nothing',
    ...each((page, index) => [
      [page, `/Annots[@${page}field @${page}link ${index === 0 ? '@toFile' : ''}]/StructParents ${index}`],
      [`${page}text`, `<<>> stream /P<</MCID 0>>BDC BT /F 20 Tf 20 150 Td (${page}) Tj ET EMC`],
      [`${page}group`, `<</T(${page})/Parent @form/Kids[@${page}field]>>`],
      [`${page}field`, widget(`/T(x)/Parent @${page}group/FT/Tx/V(answer ${page})`)],
      [`${page}link`, link(`/Dest(${pages[(index + 1) % 4]})`)],
      [`${page}section`, `<</S/Sect/P @document/Alt(${page})/K[@${page}para]>>`],
      [`${page}para`, `<</S/P/P @${page}section/Pg @${page}/K 0>>`],
    ]),
    toFile: link('/A<</S/GoToE/T<</R/C/N(a)>>>>'),
  });
}

describe('a part has exactly what its pages alone would have', () => {
  test('of a file that carries everything, and of two such files', async () => {
    await expectSameAsAlone(await opened(richPdf()), [[0], [1], [0, 1], [1, 0], [0, 0]]);
    await expectSameAsAlone(await opened(richPdf('A'), richPdf('B')), [[0], [2, 1], [3]]);
  });

  test('of a manual, also after its bookmarks and destinations were changed', async () => {
    const document = await opened(manual());
    const lists = [[0], [1, 2], [3], [2, 0]];
    await expectSameAsAlone(document, lists);
    const [first] = document.pages;
    const destinations = [{ name: 'A4', pageId: first?.id ?? '', view: ['Fit'] }];
    const outline = document.extras.outline ?? [{ title: 'Nouveau', pageId: first?.id, open: true, children: [] }];
    await expectSameAsAlone(document, lists, { destinations, outline } as Partial<DocumentExtras>);
  });

  test('of a file that lists a page twice, and has a link on several pages', async () => {
    const file = handmade('A B A C', {
      catalog: `/Outlines @outlines/Names<</Dests<</Names[(a)[@A/Fit](b)[@B/Fit]]>>>>
        /MarkInfo<</Marked true>>/StructTreeRoot @tags`,
      ...outline(['/Title(A)/Dest[@A/Fit]', '/Title(B)/Dest(b)']),
      A: '/Annots[@shared]',
      C: '/Annots[@shared]',
      shared: link('/Dest(a)'),
      tags: '<</Type/StructTreeRoot/K[@tag]>>',
      tag: '<</S/Link/P @tags/Pg @A/K<</Type/OBJR/Obj @shared>>>>',
    });
    await expectSameAsAlone(await opened(file), [[0], [1], [2], [3], [1, 2]]);
  });

  test('of a file that only has pages, of which the first part alone goes through the stages', async () => {
    const form = (resources: string) =>
      `<</Subtype/Form/BBox[0 0 9 9]/Resources<</XObject<<${resources}>>>>>> stream /Seen Do`;
    const file = handmade(
      'A B C D E',
      {
        catalog: `/Outlines @outlines/PageMode/UseOutlines/OpenAction[@B/Fit]/PageLabels<</Nums[0<</S/r>>2<</S/D>>]>>
        /Names<</Dests<</Names[(a)[@A/Fit](c)<</D[@C/Fit]>>(lost)[999 0 R/Fit]]>>>>`,
        ...outline([
          ['/Title(A)/Dest(a)', ['/Title(C)/A<</S/GoTo/D(c)>>', '/Title(D)/Dest[@D/Fit]']],
          '/Title(E)/Dest[@E/Fit]',
        ]),
        A: '/Annots[@toC @toWeb @toA]/Resources<</XObject<</Shown @form/Unseen @secret>>>>',
        Atext: '<<>> stream /Shown Do',
        C: '/Annots[@toA2]',
        E: '/Annots[@note]',
        form: form('/Seen @picture/Unseen @secret'),
        picture: '<</Subtype/Image>> stream seen',
        secret: '<</Subtype/Image>> stream of another page',
        toA: link('/Dest(a)/P @A'),
        toA2: link('/Dest[@A/Fit]'),
        toC: link('/A<</S/GoTo/D(c)>>'),
        toWeb: link('/A<</S/URI/URI(https://a.fr)>>'),
        note: '<</Subtype/Square/Rect[0 0 9 9]>>',
      },
      '1.4',
    );
    const document = await opened(file);
    const lists = [[0], [2], [0, 2], [3, 0], [1], [4], [3]];
    const built: number[] = [];
    const count = ({ record }: PlacedPage) => void built.push(record.pageIndex);
    const stages = PAGE_STAGES as PageStage[];
    stages.push(count);
    try {
      const parts = lists.map(list => ({ pages: list.map(index => document.pages[index] as PageRef) }));
      for await (const { bytes } of document.buildParts(parts))
        expect(pdfReaders(bytes).everything()).not.toContain('of another');
    } finally {
      stages.pop();
    }
    expect(built).toEqual([0, 1, 4]);
    await expectSameAsAlone(document, lists);
  });

  test('of a manual in which a page was replaced', async () => {
    const document = await opened(manual(), handmade('B'));
    const [, A2, , , B] = document.pages as [PageRef, PageRef, PageRef, PageRef, PageRef];
    const pages = replacedBy(document.pages.slice(0, 4), new Set([A2.id]), [B]);
    await expectSameAsAlone(
      document,
      [[0, 1], [2, 3], [1]],
      followReplaced(document.extras, document.pages, pages),
      pages,
    );
    for await (const { bytes } of document.buildParts([{ pages: pages.slice(1, 2) }])) {
      const { everything } = pdfReaders(bytes);
      expect(everything()).toContain('(Partie)');
    }
  });
});

test('a part has the title that it is given, and otherwise that of the document', async () => {
  const document = await opened(handmade('A B', { info: '/Title(Manuel)' }));
  const titles: string[] = [];
  const parts = document.pages.map((page, at) => ({ pages: [page], ...(at && { title: 'Chapitre' }) }));
  for await (const { bytes } of document.buildParts(parts)) titles.push((await openPdf(bytes)).getTitle() ?? '');
  expect(titles).toEqual(['Manuel', 'Chapitre']);
});

test('an extract takes the attachments that its own links open, and no others', async () => {
  const { page, save } = await opened(manual());
  const kept = async (index: number) =>
    (await save([page(index)], {}, { isExtract: true })).everything().match(/opened by \w+ ?\w*/g) ?? [];
  expect([await kept(0), await kept(1)]).toEqual([['opened by a link'], []]);
  expect((await save([0])).everything()).toContain('opened by nothing');
});

test('an extract takes only the bookmarks that lead to its pages, with those below them', async () => {
  const web = '/Title(Web)/A<</S/URI/URI(https://a.fr)>>';
  const items = outline([
    web,
    ['/Title(Un)', [['/Title(Deux)/Dest[@A/Fit]', [web]], web]],
    '/Title(Trois)/Dest[@B/Fit]',
  ]);
  const { page, save } = await opened(handmade('A B', { catalog: '/Outlines @outlines', ...items }));
  const titles = async (isExtract: boolean) =>
    Array.from(
      (await save([page(0)], {}, { isExtract })).everything().matchAll(/\/Title \((\w+)\)$/gm),
      ([, title]) => title,
    );
  expect((await titles(true)).sort()).toEqual(['Deux', 'Un', 'Web']);
  expect((await titles(false)).filter(title => title === 'Web')).toHaveLength(3);
});

test('a part whose first page is left out begins with the first that is left', async () => {
  const items = outline([['/Title(Partie)/Dest[@A/Fit]', ['/Title(Un)/Dest[@A/Fit]', '/Title(Deux)/Dest[@B/FitH 9]']]]);
  const { doc, page, save } = await opened(handmade('A B', { catalog: '/Outlines @outlines', ...items }));
  const left = [page(1)];
  const [written] = readOutline(await openPdf((await save(left)).bytes));
  expect(written?.dest).toEqual({ pageIndex: 0, view: ['FitH', 9] });
  const [shown] = bookmarksFromOutlines([{ sourceId: page(1).sourceId, items: readOutline(doc) }], left);
  expect([shown?.pageId, shown?.view]).toEqual([page(1).id, ['FitH', 9]]);
});

test('an extract belongs to no shared review', async () => {
  const { save } = await opened(handmade('A B'));
  const review = { folder: '/commun', id: '0123456789abcdef' };
  expect((await save([0], { review })).everything()).toContain('/OPdfReview');
  expect((await save([0], { review }, { isExtract: true })).everything()).not.toContain('/OPdfReview');
});

test('no part of several pages is larger than the limit, and what pages share counts once', async () => {
  const data = (size: number, seed: number) =>
    Array.from({ length: size }, (_, at) =>
      String.fromCharCode(33 + ((at * seed * 7919 + (at >> 3) * 104729) % 90)),
    ).join('');
  const pages = Array.from({ length: 12 }, (_, index) => `A${index}`);
  const file = handmade(pages.join(' '), {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/FontDescriptor @described>>',
    described: '<</Type/FontDescriptor/FontName/Helvetica/FontFile @letters>>',
    letters: `<<>> stream ${data(40_000, 3)}`,
    ...Object.fromEntries(
      pages.map((page, at) => [`${page}text`, `<<>> stream BT /F 9 Tf ET %${data(9000 + 900 * at, at + 5)}`]),
    ),
  });
  const { pages: records, buildParts } = await opened(file);
  const measured = await measurePages(await openPdf(file));
  const limit = 90_000;
  const starts = sizeStarts(measured, limit);
  expect(starts.length).toBeLessThan(6);
  const lists = starts.map((start, at) => records.slice(start - 1, (starts[at + 1] ?? 13) - 1));
  const sum = (sizes: readonly number[]) => sizes.reduce((all, size) => all + size, 0);
  for await (const { bytes } of buildParts(lists.map(pages => ({ pages })))) {
    const ranks = lists.shift()?.map(({ pageIndex }) => pageIndex) ?? [];
    const shared = new Set(ranks.flatMap(rank => measured.shared[rank] ?? []));
    const foreseen =
      measured.base +
      sum(ranks.map(rank => measured.own[rank] ?? 0)) +
      sum(Array.from(shared, rank => measured.sizes[rank] ?? 0));
    expect(bytes.length).toBeLessThanOrEqual(foreseen);
    expect(foreseen).toBeLessThanOrEqual(limit);
  }
});
