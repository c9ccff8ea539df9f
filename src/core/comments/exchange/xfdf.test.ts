import { describe, expect, test } from 'vitest';
import { ALL_KINDS, common, discussed, note, picture, rect } from '../../../../test/fixtures/comments';
import { processorTime } from '../../../../test/processorTime';
import { createBinaries } from '../../document/binaries';
import { openPdf } from '../../pdf/openPdf';
import { latin1, latin1Bytes, toHex } from '../../pdf/strings';
import type { Annotation } from '../annotation';
import { exportCommentsXfdf } from './exportCommentsXfdf';
import { importCommentsXfdf } from './importCommentsXfdf';

const page = (...annotations: readonly Annotation[]) => ({ annotations });

/** Without what is new in each import, and as exact as a file of comments is. */
const plain = (comments: readonly Annotation[] = []) =>
  JSON.parse(
    JSON.stringify(comments, (key, value) => {
      if (key === 'id') return undefined;
      if (key === 'created' || key === 'modified') return value.slice(0, 19);
      return typeof value === 'number' ? Math.round(value * 100) / 100 : value;
    }),
  );

describe('a file of the editor', () => {
  test('gives back every kind of comment, with its answers and states, and is written again as it was', async () => {
    const binaries = createBinaries();
    const pages = [page(discussed), page(), page(...ALL_KINDS.map((comment, at) => ({ ...comment, id: `c${at}` })))];
    const file = await exportCommentsXfdf(pages, 'L’"été".pdf', binaries);
    const read = await importCommentsXfdf(file, 3, binaries);
    expect(read).toMatchObject({ imported: ALL_KINDS.length + 1, ignored: 0 });
    expect(read).not.toHaveProperty('isIncomplete');
    expect(plain(read.byPage.get(0))).toEqual(plain([discussed]));
    expect(plain(read.byPage.get(2))).toEqual(plain(ALL_KINDS));

    const again = [0, 1, 2].map(index => page(...(read.byPage.get(index) ?? [])));
    const withoutIds = (xfdf: Uint8Array) => latin1(xfdf).replace(/ (?:name|inreplyto)="[^"]*"/g, '');
    expect(withoutIds(await exportCommentsXfdf(again, 'L’"été".pdf', binaries))).toBe(withoutIds(file));
  });

  test('brings pictures and files along; a damaged picture stays out', async () => {
    const binaries = createBinaries();
    const stamp = (bytes: Uint8Array): Annotation => {
      const image = { format: 'png', binary: binaries.keep(bytes) } as const;
      return { ...common, kind: 'stamp', rect, rotation: 0, label: 'logo', image };
    };
    const csv = latin1Bytes('a;b');
    const attachment = { name: 'Relevé.csv', binary: binaries.keep(csv), mime: 'text/csv', size: 3 };
    const comments = [stamp(picture), stamp(picture.slice(0, 40)), { ...note, icon: 'Key', attachment } as const];
    const file = await exportCommentsXfdf([page(...comments)], undefined, binaries);

    const here = createBinaries();
    const read = await importCommentsXfdf(file, 1, here);
    const [image, file_] = read.byPage.get(0) ?? [];
    expect(read).toMatchObject({ imported: 2, ignored: 1 });
    expect(image?.kind === 'stamp' && here.get(image.image?.binary ?? '')).toEqual(picture);
    expect(file_).toMatchObject({ icon: 'Key', attachment: { ...attachment, binary: expect.any(String) } });
    expect(file_?.kind === 'note' && here.get(file_.attachment?.binary ?? '')).toEqual(csv);
  });

  test('says to other programs what they know, and holds nothing that no XML may', async () => {
    const comment: Annotation = {
      ...common,
      kind: 'highlight',
      quads: [[10, 20, 60.1239, 30]],
      contents: '\0a<b\n"c"',
    };
    const file = await exportCommentsXfdf([page(), page(comment)], 'a&b.pdf', createBinaries());
    const lines = new TextDecoder().decode(file).split('\n');
    expect(lines.slice(2).join('\n')).toMatch(
      /^<annots>\n<highlight page="1" rect="10,20,60.124,30" color="#D9261A" title="Zoé" name="c" flags="print" creationdate="D:20240506\d{6}[+-]\d\d'\d\d'" date="[^"]+" opacity="0.4" coords="10,30,60.124,30,10,20,60.124,20"><contents>a&lt;b\n&quot;c&quot;<\/contents><\/highlight>\n<\/annots>\n<f href="a&amp;b.pdf"\/>\n<\/xfdf>\n$/,
    );
  });
});

const DATE = 'D:20240506070809Z';
const xfdf = (annots: string) => `<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots>${annots}</annots></xfdf>`;
const read = (text: string | Uint8Array, pageCount = 2) =>
  importCommentsXfdf(typeof text === 'string' ? new TextEncoder().encode(text) : text, pageCount, createBinaries());
const at = `page="0" rect="10,20,110,60" title="Max" date="${DATE}"`;

describe('of another program', () => {
  test.each<[string, object]>([
    // Most write the text with its formats alone.
    [
      `<text ${at} icon="Help" color="#ff0000"><contents-richtext><body xmlns="http://www.w3.org/1999/xhtml"><p>un</p><p>deux</p></body></contents-richtext><popup ${at}/></text>`,
      { kind: 'note', at: [10, 60], icon: 'Help', color: [1, 0, 0], contents: 'un\ndeux', author: 'Max' },
    ],
    [`<squiggly ${at} coords="10,60,110,60,10,20,110,20" flags="print,locked"/>`, { squiggly: true, locked: true }],
    [`<strikeout ${at} subject="Cross-Out"/>`, { kind: 'strikeout', quads: [[10, 20, 110, 60]], contents: '' }],
    [
      `<caret ${at} symbol="P"><contents>mot</contents></caret>`,
      { kind: 'caret', contents: 'mot', size: expect.closeTo(66.67) },
    ],
    [
      `<freetext ${at} color="#FFFF00" width="2" dashes="2,4" justification="centered"><contents-richtext><body style="font-size:9pt;color:#0000FF"><p>a <b>b</b></p></body></contents-richtext><defaultappearance>1 0 0 rg /TiRo 12 Tf</defaultappearance></freetext>`,
      {
        kind: 'freetext',
        contents: 'a b',
        runs: [{ text: 'a ' }, { text: 'b', bold: true }],
        fontSize: 9,
        color: [0, 0, 1],
        fill: [1, 1, 0],
        text: { align: 'center' },
        border: { width: 2, color: [1, 0, 0], dash: 'dot' },
      },
    ],
    [
      `<freetext ${at} IT="FreeTextCallout" fringe="20,10,0,0" callout="10,20,20,40,30,40" head="Circle"><contents>a</contents></freetext>`,
      { kind: 'callout', rect: [30, 30, 110, 60], tip: [10, 20], tipStyle: 'circle', knee: true },
    ],
    [`<circle ${at} style="cloudy" intensity="2" interior-color="#00FF00"/>`, { cloudy: 2, fill: [0, 1, 0] }],
    [
      `<line ${at} start="1,2" end="3,4" head="closedarrow" tail="None"/>`,
      { kind: 'arrow', ends: ['closedArrow', 'none'] },
    ],
    [
      `<ink ${at}><inklist><gesture>1,2;3,4</gesture><gesture/></inklist></ink>`,
      {
        strokes: [
          [
            [1, 2],
            [3, 4],
          ],
        ],
      },
    ],
    [
      `<polygon ${at} vertices="1,2 3,4" style="Cloudy"/>`,
      {
        kind: 'cloud',
        points: [
          [1, 2],
          [3, 4],
        ],
      },
    ],
    [`<stamp ${at} icon="#DApproved" subject="Stamp" rotation="-90"/>`, { label: 'APPROUVÉ', rotation: 270 }],
    [`<stamp ${at} icon="MyLogoStamp"/>`, { label: 'MY LOGO STAMP' }],
    [`<stamp ${at} subject=" Reçu "/>`, { label: 'Reçu' }],
  ])('%s', async (element, comment) => {
    const { byPage, ...told } = await read(xfdf(element));
    expect(told).toMatchObject({ imported: 1, ignored: 0 });
    expect(byPage.get(0)).toMatchObject([comment]);
  });

  test.each(['raw', 'FlateDecode'])('a file comes with its bytes (%s)', async filter => {
    const data = filter === 'raw' ? latin1Bytes('a;b') : Uint8Array.from(Buffer.from('789c4bb44e02000229011f', 'hex'));
    const binaries = createBinaries();
    const attribute = filter === 'raw' ? '' : `filter="${filter}"`;
    const element = `<fileattachment ${at} icon="PushPin" file="C:\\x\\été.csv"><data MODE="raw" encoding="hex" ${attribute}>${toHex(data)}</data></fileattachment>`;
    const { byPage } = await importCommentsXfdf(new TextEncoder().encode(xfdf(element)), 1, binaries);
    const [comment] = byPage.get(0) ?? [];
    expect(comment).toMatchObject({ icon: 'Paperclip', attachment: { name: 'été.csv', mime: 'text/csv', size: 3 } });
    expect(comment?.kind === 'note' && binaries.get(comment.attachment?.binary ?? '')).toEqual(latin1Bytes('a;b'));
  });

  test('a stamp of its own comes as it looks there', async () => {
    const ours = new TextDecoder().decode(
      await exportCommentsXfdf(
        [page({ ...common, kind: 'stamp', rect, rotation: 90, label: 'Reçu' })],
        undefined,
        createBinaries(),
      ),
    );
    const { byPage, drawings } = await read(ours.replace(/xmlns:opdf="[^"]*"/, ''));
    const [stamp] = byPage.get(0) ?? [];
    const drawing = drawings?.get(stamp?.id ?? '');
    expect(stamp).toMatchObject({ label: 'Reçu', rotation: 0, opacity: 1 });
    const { width, height } = (await openPdf(drawing ?? new Uint8Array())).getPage(0).getSize();
    expect([width, height]).toEqual([expect.closeTo(100.123, 2), expect.closeTo(70.456, 2)]);
  });

  test('answers and states join their comment; the parts of a proposal are comments', async () => {
    const text = (name: string, more: string, contents = name) =>
      `<text ${at} name="${name}" ${more}><contents>${contents}</contents></text>`;
    const { byPage, ...told } = await read(
      xfdf(
        [
          text('c', 'creationdate="D:2024"'),
          text('second', 'inreplyto="first" creationdate="D:20240102"'),
          text('first', 'inreplyto="c" replyType="reply" creationdate="D:20240101"'),
          text('refused', 'inreplyto="c" state="None" statemodel="Review" date="D:20240203"').replace(
            `date="${DATE}"`,
            '',
          ),
          text('agreed', 'inreplyto="c" state="Accepted" date="D:20240202"').replace(`date="${DATE}"`, ''),
          text('ticked', 'inreplyto="c" state="Marked" statemodel="Marked"'),
          text('part', 'inreplyto="c" replyType="group"'),
          text('orphan', 'inreplyto="gone"'),
          text('ring', 'inreplyto="gnir"'),
          text('gnir', 'inreplyto="ring"'),
          text('lost', 'inreplyto="gone" state="Accepted"'),
          `<redact ${at}/><sound ${at}/><redact ${at}/>`,
          text('far', '').replace('page="0"', 'page="2"'),
        ].join('\n'),
      ),
    );
    const comments = byPage.get(0) ?? [];
    expect(comments.map(({ contents }) => contents)).toEqual([
      'c',
      'part',
      'orphan',
      expect.stringMatching(/ring|gnir/),
    ]);
    expect(comments[0]?.replies?.map(({ contents }) => contents)).toEqual(['first', 'second']);
    expect(comments[0]).not.toHaveProperty('review');
    expect(comments[0]?.history?.map(({ state }) => state)).toEqual(['accepted', null]);
    expect(told).toMatchObject({ imported: 4, ignored: 5, outside: 1, ignoredKinds: ['redact', 'sound'] });
  });

  const accented = `<x:xfdf xmlns:x="a"><!-- <annots/> --><x:annots><x:text ${at}><x:contents><![CDATA[<é>]]></x:contents></x:text></x:annots></x:xfdf>`;
  test.each([
    ['UTF-8', Buffer.from(`\ufeff${accented}`)],
    ['UTF-16', Buffer.from(`\ufeff<?xml version="1.0" encoding="UTF-16"?>${accented}`, 'utf16le')],
    ['windows-1252', Buffer.from(`<?xml version="1.0" encoding="windows-1252"?>${accented}`, 'latin1')],
  ])('in %s, with any prefix', async (_encoding, bytes) => {
    expect((await read(new Uint8Array(bytes))).byPage.get(0)).toMatchObject([{ contents: '<é>' }]);
  });
});

test('what is no XFDF is refused, and of a damaged one comes what is whole', async () => {
  await expect(read('%PDF-1.7 <annots/>')).rejects.toThrow('Ce fichier n’est pas un fichier XFDF de commentaires.');
  expect(await read('<xfdf/>')).toMatchObject({ imported: 0, ignored: 0 });
  const cut = xfdf(`<text ${at}/><text title="a"b'" ${at}/><highlight ${at}/><text pa`).replace(/<\/annots.*/, '');
  expect(await read(cut)).toMatchObject({ imported: 2, isIncomplete: true });
});

test.each([
  ['elements in each other', '<a>'.repeat(100_000)],
  ['comments in each other', `<text ${at}>`.repeat(100_000)],
  ['ends of nothing', '</a>'.repeat(100_000)],
  ['formatted texts', `<text ${at}>${'<contents-richtext>'.repeat(100_000)}`],
  ['open quotes', `<a ">"`.repeat(100_000)],
  [
    'answers to answers',
    Array.from({ length: 20_000 }, (_, i) => `<text ${at} name="${i}" inreplyto="${i + 1}"/>`).join(''),
  ],
])('%s without end cost no more than reading them', async (_case, annots) => {
  expect(await processorTime(() => read(xfdf(annots)))).toBeLessThan(10_000);
});
