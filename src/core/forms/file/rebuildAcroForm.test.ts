import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { annotations } from '../../pdf/annotations';
import { objectId } from '../../pdf/objects';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { FormField } from '../fields/formField';

const formOf = (name: string, form: string, objects: Record<string, string>) =>
  handmade(name, { catalog: `/AcroForm<<${form}>>`, [name]: '/Annots[@w]', ...objects });

test('a widget that does not name its field stays in it, also on a page placed twice', async () => {
  const file = formOf('A1', '/Fields[@f]', {
    f: '<</T(choix)/FT/Btn/Ff 32768/V/On/Opt[(x)]/Kids[@w]>>',
    w: widget(''),
  });
  const { has } = await (await opened(file)).save([0, 0]);
  expect(has.fieldTree).toEqual(['choix', ' ·', ' ·']);
  // Radio buttons of one value are to tick together.
  expect(has.fields).toEqual([1, 2].map(page => `${page} choix /On null null ${32768 + 2 ** 25} [u:x u:x]`));
});

test('joined forms keep their answers, their looks and their order of calculation', async () => {
  const a = formOf('A1', '/Fields[@w]/CO[@w]/NeedAppearances true/DA(/F1 9 Tf)/Q 2/DR<</Font<</F1 @font>>>>', {
    w: widget('/T(nom)/FT/Tx/V(a)'),
  });
  const b = formOf('B1', '/Fields[@w @t]/CO[@t @w]/DA(/F1 12 Tf)/NeedAppearances true/DR<</Font<</F1 @times>>>>', {
    w: widget('/T(nom)/FT/Tx/V(b)'),
    t: '<</T(total)/FT/Tx>>',
    times: '<</Type/Font/Subtype/Type1/BaseFont/Times-Roman>>',
  });
  const { has } = await (await opened(a, b)).save();
  expect(has.fields).toEqual(['1 nom u:a u:/F1 9 Tf 2 null null', '2 formulaire2.nom u:b u:/F1_2 12 Tf 0 null null']);
  expect(has.form).toEqual([
    '/DA u:/F1 9 Tf',
    expect.stringMatching(/\/F1 <.BaseFont .Helvetica.*\/F1_2 <.BaseFont .Times/),
    '/Q 2',
    ...['/CO nom', '/CO formulaire2.total', '/CO formulaire2.nom'],
  ]);
});

test.each([
  [false, ['doc', ' visa']],
  [true, []],
])(
  'a signature deep in the form is reported and does not stay (fields cleared: %s)',
  async (clearSignatureFields, tree) => {
    const file = handmade('A1', {
      catalog: '/AcroForm<</Fields[@doc]/SigFlags 3>>/Perms<</DocMDP @signature>>/DSS<</Note(signed)>>',
      A1: '/Annots[@w]',
      doc: '<</T(doc)/Kids[@w]>>',
      w: widget('/T(visa)/Parent @doc/FT/Sig/V @signature/AP<</N @look>>/MK<</BC[1 0 0]>>'),
      signature: '<</Type/Sig/Name(signed)/ByteRange[0 1 2 3]/Contents<00>>>',
      look: '<</BBox[0 0 9 9]>> stream %signed',
    });
    const built = await (await opened(file)).save(undefined, { clearSignatureFields });
    expect([built.signaturesRemoved, built.has.fieldTree, built.has.fields.length]).toEqual([1, tree, tree.length / 2]);
    expect(built.everything()).not.toMatch(/signed|SigFlags/);
    expect(built.everything().includes('1 0 0 RG'), 'its own border').toBe(!clearSignatureFields);
  },
);

test('a redaction also tells of signatures that no page shows', async () => {
  const file = handmade('A1', {
    catalog: '/AcroForm<</Fields[@w]/SigFlags 3>>',
    w: widget('/T(visa)/FT/Sig/V @signature'),
    signature: '<</Type/Sig/ByteRange[0 1 2 3]/Contents<00>>>',
  });
  const { page, save } = await opened(file);
  expect(await save([page(0, { redactions: [[9, 9, 50, 50]] })])).toMatchObject({ signaturesRemoved: 1 });
});

test.each([
  ['a reduced copy shows', [], { reduce: {}, codec: {} as ImageCodec }],
  ['an extract shows', [], { isExtract: true }],
  ['combined files show', [], { isJoined: true }],
  ['a file of a batch shows', [], { isBeside: true }],
  ['a document shows of a file that was added', [handmade('B')], {}],
])('%s who has signed, without the signature', async (_, before, options) => {
  const file = handmade('A1', {
    catalog: '/AcroForm<</Fields[@w]/SigFlags 3>>',
    A1: '/Annots[@w]',
    w: widget('/T(visa)/FT/Sig/V @signature/AP<</N @look>>'),
    signature: '<</Type/Sig/Name(secret)/ByteRange[0 1 2 3]/Contents<00>>>',
    look: '<</BBox[0 0 9 9]>> stream %shown',
  });
  const { page, save } = await opened(...before, file);
  const built = await save(undefined, {}, options);
  expect([built.signaturesRemoved, built.everything().match(/shown|secret|SigFlags/g)]).toEqual([1, ['shown']]);
  const redacted = await save([page(before.length, { redactions: [[190, 190, 199, 199]] })], {}, options);
  expect(redacted.everything()).not.toMatch(/shown|secret/);
});

test('a field that the user has deleted goes with its answer, whatever else leaves the page', async () => {
  const { doc, page, save } = await opened(richPdf());
  const origin = objectId(annotations(doc.getPage(1))[1]?.ref as never);
  const field: FormField = { id: 'f', origin, deleted: true, kind: 'text', name: 'nom', rect: [0, 0, 1, 1] };
  const changes = { fields: [field], takenLinks: [{ index: 0, annotationId: '' }] };
  const { has, everything } = await save([0, page(1, changes)]);
  expect(has.fieldTree).toEqual(['doc', ' p1', '  nom']);
  expect([has.links.length, has.comments.length]).toEqual([5, 3]);
  expect(everything()).not.toContain('secret answer');
});

test('parents that form a ring stop nothing', async () => {
  const file = formOf('A1', '/Fields[]', {
    w: widget('/T(a)/FT/Tx/V(x)/Parent @f'),
    f: '<</T(f)/Parent @g>>',
    g: '<</Parent @f>>',
  });
  const { build, page } = await opened(file);
  expect((await opened((await build([page(0), page(0, { id: 'again' })])).bytes)).pages).toHaveLength(2);
});

test('XFA stays with the pages that it describes, and never without them', async () => {
  const objects = { w: widget('/T(a)/FT/Tx'), xfa: '<<>> stream <xdp>answers</xdp>' };
  const hybrid = await opened(
    handmade('A1 A2', { catalog: '/AcroForm<</Fields[@w]/XFA @xfa>>', A1: '/Annots[@w]', ...objects }),
  );
  expect((await hybrid.save()).everything()).toContain('answers');
  expect((await hybrid.save([0])).everything()).not.toContain('answers');

  const onlyXfa = await opened(
    handmade('A1', { catalog: '/NeedsRendering true/AcroForm<</Fields[]/XFA @xfa>>', ...objects }),
  );
  await expect(onlyXfa.build()).rejects.toThrow('formulaire XFA');
});

test.each(['@w @f @other', '@w', '@wrong @f'])(
  'a form that lists %s keeps its answers, each with its page',
  async fields => {
    const { save } = await opened(
      handmade('A1 A2', {
        catalog: `/AcroForm<</Fields[${fields}]>>`,
        A1: '/Annots[@w]',
        A2: `/Annots[${widget('/Parent @other')}]`,
        doc: '<</T(doc)/Kids[@f @other]>>',
        f: '<</T(nom)/FT/Tx/V(Dupont)/Parent @doc/Kids[@w]>>',
        w: widget('/Parent @f'),
        wrong: '<</T(wrong)/Kids[@w]>>',
        other: '<</T(x)/FT/Tx/V(secret)/Parent @doc>>',
      }),
    );
    expect((await save()).has.fields.map(line => line.split(' ', 3).join(' '))).toEqual([
      '1 doc.nom u:Dupont',
      '2 doc.x u:secret',
    ]);
    const cut = await save([0]);
    expect([cut.has.fieldTree, cut.everything().includes('secret')]).toEqual([['doc', ' nom', '  ·'], false]);
  },
);
