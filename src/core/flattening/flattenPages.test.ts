import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, outline } from '../../../test/fixtures/handmade';
import { inkBox } from '../../../test/inkBox';
import type { AddedObject } from '../addedObjects/addedObject';
import { DEFAULT_WATERMARK } from '../decorations/watermark';
import { DEFAULT_FLATTEN, type FlattenChoice } from './flattenChoice';

const NO_TEXT = '<<>> stream ';
const look = (content: string, entries = '/Resources<</Font<</F @font>>>>') =>
  `<</Type/XObject/Subtype/Form/BBox[0 0 100 20]${entries}>> stream ${content}`;
const field = (entries: string) => `<</Type/Annot/Subtype/Widget${entries}>>`;
const comment = (kind: string, entries: string) => `<</Type/Annot/Subtype/${kind}/F 4${entries}>>`;

const kindsOf = (comments: readonly string[]) => comments.map(line => line.match(/Subtype \/(?!Form)(\w+)/)?.[1]);

async function flattened(file: Uint8Array, choice: Partial<FlattenChoice> = {}) {
  const { save, ...rest } = await opened(file);
  const flatten = { ...DEFAULT_FLATTEN, ...choice };
  return { ...rest, ...(await save(undefined, undefined, { flatten })), plain: () => save() };
}

test('a comment is drawn where it was, and nothing else is left of it', async () => {
  const file = handmade('A1 A2', {
    A1: '/Thumb @pressed/Annots[@stamp @answer @window @file @hidden @link @zone @lone]',
    A2: '/Annots[@square @word]',
    A1text: NO_TEXT,
    A2text: NO_TEXT,
    catalog: '/AF[@spec]/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>',
    stamp: comment('Stamp', '/Rect[30 40 130 60]/AP<</N @approved/D @pressed>>/Contents(secret)/Popup @window'),
    approved: look('BT /F 12 Tf 5 5 Td (approved) Tj ET 0 0 100 20 re S'),
    pressed: look('% secret'),
    answer: comment('Text', '/Rect[30 40 50 60]/IRT @stamp/Contents(secret)/AP<</N @pressed>>'),
    window: comment('Popup', '/Rect[0 0 99 99]/Parent @stamp/Contents(secret)'),
    file: comment('FileAttachment', '/Rect[200 40 220 60]/FS @spec/AP<</N @icon>>/OC @layer'),
    icon: look('0 0 100 20 re f'),
    spec: '<</Type/Filespec/F(a.txt)/EF<</F @embedded>>>>',
    embedded: '<</Type/EmbeddedFile>> stream secret',
    hidden: '<</Type/Annot/Subtype/Square/F 2/Rect[0 0 9 9]/AP<</N @icon>>/Contents(secret)>>',
    link: link('/A<</S/URI/URI(https://a.fr)>>'),
    zone: comment('Redact', '/Rect[0 0 9 9]'),
    lone: comment('Popup', '/Rect[0 0 9 9]/Parent @deleted'),
    deleted: comment('Text', '/Rect[0 0 9 9]/Contents(secret)'),
    // Its look is left to the readers, and it stands for a comment together with another one.
    square: comment('Square', '/Rect[30 40 90 60]/C[0 0 0]/BS<</W 4>>/IRT @word/RT/Group'),
    word: '<</Type/Annot/Subtype/Caret/F 2/Rect[0 0 9 9]>>',
    layer: '<</Type/OCG/Name(plans)>>',
  });
  const { has, everything, picture, pages, plain } = await flattened(file);
  expect(everything()).not.toContain('secret');
  expect(pages()[0]).toContain('approved');
  expect([1, 2].map(page => inkBox(picture(page)))).toEqual([inkBox((await plain()).picture(1)), [30, 40, 90, 60]]);
  expect(kindsOf(has.comments)).toEqual(['Redact']);
  expect(has.links).toHaveLength(1);
  // The icon stays on its hidden layer.
  expect(everything()).toMatch(/\/OC \/\w+ BDC/);
});

test('what is not chosen stays as it is, with its answers, also one of two that stood for one comment', async () => {
  const file = handmade('A1', {
    A1: '/Annots[@line @word @mark @answer]',
    line: comment('StrikeOut', '/Rect[0 0 9 9]/IRT @word/RT/Group/AP<</N @icon>>'),
    word: comment('Caret', '/Rect[0 0 9 9]/Contents(nouveau)'),
    mark: comment('Highlight', '/Rect[0 0 9 9]/AP<</N @icon>>'),
    answer: comment('Text', '/Rect[0 0 9 9]/IRT @mark/Contents(oui)'),
    icon: look('0 0 100 20 re f'),
  });
  const left = async (comments: FlattenChoice['comments']) => {
    const { has } = await flattened(file, { comments });
    return kindsOf(has.comments);
  };
  expect(await left(['notes'])).toEqual(['StrikeOut', 'Highlight', 'Text']);
  expect(await left(['markup'])).toEqual(['Caret']);
  expect(await left([])).toHaveLength(4);
});

test('a redacted comment is not drawn, and no index or review knows of the others', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      A1: '/Annots[@stamp @other]',
      stamp: comment('Stamp', '/Rect[30 40 130 60]/AP<</N @secret>>'),
      secret: look('BT /F 12 Tf 5 5 Td (secret) Tj ET'),
      other: comment('Stamp', '/Rect[30 80 130 100]/AP<</N @seen>>'),
      seen: look('BT /F 12 Tf 5 5 Td (vu) Tj ET'),
    }),
  );
  const flatten = DEFAULT_FLATTEN;
  const redacted = await save([page(0, { redactions: [[30, 40, 130, 60]] })], {}, { flatten });
  expect(redacted.everything()).not.toContain('secret');
  expect(redacted.pages()[0]).toContain('vu');

  const content = { pages: ['A1'], comments: ['un mot'] };
  const embeddedIndex = { created: '2026-01-01', pageIds: [page(0).id], content };
  const whole = await save(undefined, { embeddedIndex, review: { folder: 'R:', id: 'r' } }, { flatten });
  expect(whole.everything()).not.toMatch(/OPdfReview|\/Indexes/);
});

const FORM = handmade('A1', {
  A1: '/Annots[@name @box @free @hidden @blanked @signed @send @clear]/AA<</O<</S/ResetForm/Next<</S/Named/N/Print>>>>>>',
  A1text: NO_TEXT,
  catalog: `/Outlines @outlines/AcroForm<</Fields[@name @box @free @hidden @blanked @signed @unplaced]/CO[@name]/SigFlags 3
    /DA(/Helv 12 Tf 0 g)/DR<</Font<</Helv @font>>/XObject<</Old @cross>>>>/XFA[(datasets)@xfa]>>`,
  xfa: '<<>> stream <xfa>secret</xfa>',
  name: field('/Rect[20 20 120 40]/FT/Tx/T(nom)/V(Dupont)/DV(secret)'),
  box: field('/Rect[20 60 40 80]/FT/Btn/T(accord)/V/Oui/AS/Oui/AP<</N<</Oui @tick/Off @cross>>>>'),
  tick: look('0 0 100 20 re f'),
  cross: look('% secret'),
  free: field('/Rect[20 100 120 120]/FT/Ch/T(ville)/Opt[(Lyon)(Nantes)]/V(Lyon)'),
  hidden: field('/F 2/Rect[20 20 120 40]/FT/Tx/T(code)/V(secret)'),
  // Some forms show no zero, and no reader does so for them.
  blanked: field('/Rect[20 140 120 160]/FT/Tx/T(total)/V(secret)/AP<</N @blank>>'),
  blank: look('/Tx BMC EMC'),
  signed: field('/Rect[180 20 280 40]/FT/Sig/T(signature)/V @signature/AP<</N @signer>>'),
  signer: look('BT /F 12 Tf 5 5 Td (par Durand) Tj ET'),
  signature: '<</Type/Sig/Filter/Adobe.PPKLite/Contents<00>/ByteRange[0 0 0 0]/Name(secret)>>',
  unplaced: '<</FT/Tx/T(calcul)/V(secret)>>',
  send: link('/Border[0 0 0]/A<</S/SubmitForm/F(https://a.fr)>>'),
  clear: link('/Border[0 0 0]/A<</S/Hide/T(nom)/Next<</S/URI/URI(https://b.fr)>>>>'),
  ...outline(['/Title(Envoyer)/A<</S/SubmitForm/F(https://a.fr)>>']),
});

test('a form becomes what its pages show of it, and nothing leads to it any more', async () => {
  const { has, everything, pages, picture } = await flattened(FORM);
  expect(everything()).not.toMatch(/secret|SubmitForm|ResetForm|\/Hide|AcroForm|ByteRange/);
  expect(
    pages()[0]
      ?.match(/Dupont|Lyon|par Durand/g)
      ?.sort(),
  ).toEqual(['Dupont', 'Lyon', 'par Durand']);
  expect(inkBox(picture(1))?.[0]).toBe(20);
  expect([has.fields, has.links.length, has.bookmarks]).toEqual([[], 1, ['Envoyer → null']]);
  expect(has.scripts).toEqual(['/AA </O </N /Print /S /Named>>']);
});

test('a field that refuses its new answer stays one, alone, and is told', async () => {
  const { save } = await opened(FORM);
  const { keptFields, has, everything } = await save(
    undefined,
    { formValues: { ville: 'Brest', nom: 'Martin' } },
    { flatten: DEFAULT_FLATTEN },
  );
  expect([keptFields, has.fieldTree]).toEqual([['ville'], ['ville']]);
  expect(everything()).not.toContain('secret');
  expect((await flattened(FORM, { fields: false })).has.fields).toHaveLength(6);
});

test('added objects, headers and layers become content like any other, and a hidden layer goes', async () => {
  const box: AddedObject = {
    id: 'box',
    kind: 'shape',
    shape: 'rectangle',
    rect: [36, 48, 84, 72],
    width: 1,
    fill: [0, 0, 0],
    rotation: 0,
    opacity: 1,
  };
  const { page, save } = await opened(
    handmade('A1', {
      // Drawing programs keep their whole document there, with all its layers.
      catalog: '/PieceInfo<</App<</Private(secret)>>>>/OCProperties<</OCGs[@seen @hidden]/D<</OFF[@hidden]>>>>',
      A1: '/Resources<</Font<</F @font>>/Properties<</S @seen/H @hidden>>>>',
      A1text: '<<>> stream /OC/S BDC BT /F 9 Tf (kept) Tj ET EMC /OC/H BDC BT /F 9 Tf (secret) Tj ET EMC',
      seen: '<</Type/OCG/Name(a)>>',
      hidden: '<</Type/OCG/Name(b)>>',
    }),
  );
  const marked = await save([page(0, { objects: [box] })], { watermark: DEFAULT_WATERMARK });
  // Both as they were just added, and as they come from a file.
  for (const file of [await opened(marked.bytes), { pages: [page(0, { objects: [box] })], save }]) {
    const flatten = { ...DEFAULT_FLATTEN, layers: true };
    const { bytes, everything } = await file.save(file.pages, undefined, { flatten });
    expect(everything()).not.toMatch(/secret|OPdf(Layer|Doc|Data)|OCProperties/);
    expect((await opened(bytes)).page(0).objects).toEqual([]);
    expect(everything()).toContain('(kept)');
  }
});

test('a tagged document says of what was a field what its page shows', async () => {
  const file = handmade('A1', {
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags/AcroForm<</Fields[@box]>>',
    A1: '/StructParents 0/Annots[@box @mark]',
    A1text: '<<>> stream /P<</MCID 0>>BDC BT /F 20 Tf (accord) Tj ET EMC',
    tags: '<</Type/StructTreeRoot/K[@para @form @note]/ParentTree<</Nums[0[@para]1 @form 2 @note]>>>>',
    para: '<</S/P/P @tags/Pg @A1/K 0>>',
    form: '<</S/Form/P @tags/Pg @A1/Alt(Accord)/K<</Type/OBJR/Obj @box>>>>',
    note: '<</S/Annot/P @tags/Pg @A1/Alt(secret)/K<</Type/OBJR/Obj @mark>>>>',
    box: field('/Rect[9 9 30 30]/FT/Btn/T(accord)/V/Oui/AS/Oui/AP<</N<</Oui @tick>>>>/StructParent 1'),
    mark: comment('Highlight', '/Rect[0 0 9 9]/Contents(secret)/AP<</N @tick>>/StructParent 2'),
    tick: look('0 0 100 20 re f'),
  });
  const { has, everything } = await flattened(file);
  expect(has.tags).toEqual([
    '</Pg p1 /S /P> 0',
    '</A [</O /PrintField /Role /cb /checked /on>] /Alt u:Accord /Pg p1 /S /Form> </MCID 1 /Pg p1 /Type /MCR>',
  ]);
  expect(everything()).toMatch(/MCID 1.*\n\/Artifact BMC/);

  const joined = await (await opened(handmade('B1'), file)).save(undefined, undefined, { flatten: DEFAULT_FLATTEN });
  expect(joined.has.tags).toEqual(has.tags.map(tag => tag.replaceAll('p1', 'p2')));
});
