import { expect, test } from 'vitest';
import { handmade, link, widget } from '../../../../test/fixtures/handmade';
import { textAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { inspect } from '../inspection/inspection';
import { structureRules } from './structureRules';

const TITLE =
  '<x:xmpmeta><rdf:RDF><rdf:Description><dc:title><rdf:Alt><rdf:li xml:lang="fr">Avis</rdf:li></rdf:Alt></dc:title></rdf:Description></rdf:RDF></x:xmpmeta>';
const text = (content: string) => `<<>> stream ${content}`;
const SHOWN = 'BT /F 20 Tf 20 150 Td (Avis) Tj ET';

/** A page with a heading, in words of which each test changes a few. */
const SOUND = {
  catalog:
    '/Lang(fr)/MarkInfo<</Marked true>>/ViewerPreferences<</DisplayDocTitle true>>/StructTreeRoot @root/Metadata @xmp',
  xmp: `<</Type/Metadata/Subtype/XML>> stream ${TITLE}`,
  root: '<</Type/StructTreeRoot/K @whole>>',
  whole: '<</S/Document/K[@title @more]>>',
  title: '<</S/H1/Pg @A/K 0>>',
  more: '<</S/P>>',
  Atext: text(`/H1<</MCID 0>>BDC ${SHOWN} EMC`),
};

async function broken(changes: Record<string, string>, standard: 'UA-1' | 'A-2a' | 'A-2u' = 'UA-1') {
  const seen = inspect(await openPdf(handmade('A', { ...SOUND, ...changes })));
  return structureRules.flatMap(rules => rules.check(seen, standard)).map(({ line }) => line);
}

const cells = { head: '<</S/TR/K[@th]>>', row: '<</S/TR/K[@td]>>', td: '<</S/TD>>' };
const table = { ...cells, more: '<</S/Table/K[@head @row]>>', th: '<</S/TH/A<</O/Table/Scope/Column>>>>' };
const onPage = (entries: string, tag: string) => ({ A: '/Tabs/S/Annots[@mark]', mark: entries, more: tag });
const holding = (type: string) => `<</S/${type}/K<</Type/OBJR/Obj @mark>>>>`;

test.each([
  ['a sound page', {}, []],
  ['text that no tag holds', { Atext: text(`${SHOWN} /H1<</MCID 0>>BDC ${SHOWN} EMC`) }, ['untagged']],
  ['a number that no tag knows', { Atext: text(`/H1<</MCID 7>>BDC ${SHOWN} EMC`) }, ['untagged']],
  ['decoration within a heading', { Atext: text(`/H1<</MCID 0>>BDC /Artifact BMC ${SHOWN} EMC EMC`) }, ['untagged']],
  [
    'a line in a form that is drawn as decoration, then as nothing',
    {
      resources: '<</Font<</F @font>>/XObject<</X @form>>>>',
      form: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 m 9 9 l S',
      Atext: text(`/Artifact BMC /X Do EMC /H1<</MCID 0>>BDC ${SHOWN} EMC /X Do`),
    },
    ['untagged'],
  ],
  ['a first heading of the second level', { title: '<</S/H2/Pg @A/K 0>>' }, ['headings']],
  ['more tags in one than a call has arguments', { more: `<</S/Sect/K[${'@title '.repeat(150_000)}]>>` }, []],
  ['a word with its sound beside it', { more: '<</S/Ruby/K[<</S/RB>><</S/RT>>]>>' }, []],
  ['a role without meaning', { more: '<</S/Absatz>>' }, ['tagged']],
  ['notes of one name', { more: '<</S/Sect/K[<</S/Note/ID(a)>><</S/Note/ID(a)>>]>>' }, ['notes']],
  ['a figure without a description', { more: '<</S/Figure>>' }, ['altText']],
  ['a sound table', table, []],
  ['headers that name no cells', { ...table, th: '<</S/TH>>' }, ['tables']],
  ['a row with a cell more', { ...table, row: '<</S/TR/K[@td @other]>>', other: '<</S/TD>>' }, ['tableRegular']],
  ['a cell without a row', { more: '<</S/TD>>' }, ['tableStructure']],
  ['a link with all it needs', onPage(link('/Contents(Mairie)'), holding('Link')), []],
  ['a link without words, outside its tag', onPage(link(''), '<</S/P>>'), ['annotsTagged', 'links']],
  ['a field that only has a name', onPage(widget('/FT/Tx/T(nom)'), holding('Form')), ['tooltips']],
  ['a hidden comment', onPage('<</Subtype/Text/F 2/Rect[0 0 9 9]>>', '<</S/P>>'), []],
  ['a language that is none', { more: '<</S/P/Lang(francophone)>>' }, ['language']],
])('%s', async (_, changes, lines) => {
  expect(await broken(changes)).toEqual(lines);
});

test('without tags and language, a document reaches no level a of PDF/A, but others', async () => {
  const plain = { catalog: '' };
  expect([await broken(plain, 'A-2a'), await broken(plain, 'A-2u')]).toEqual([['tagged', 'tagged'], []]);
});

test.each([
  ['a tag that never got a type', 'A-2a', { more: '<</S 0/T(Champ)>>' }],
  ['a type that came after the standard', 'A-1a', { more: '<</S/Annot>>' }],
  ['a type that stands for itself', 'A-2a', { root: '<</K @whole/RoleMap<</P/P>>>>' }],
  [
    'a type of an office program that leads to one that stands for itself',
    'A-2a',
    { root: '<</K @whole/RoleMap<</Gras/Span/Span/Span>>>>', more: '<</S/Gras/K[<</S/Span>>]>>' },
  ],
] as const)('%s is mended in a copy', async (_, standard, changes) => {
  const seen = inspect(await openPdf(handmade('A', { ...SOUND, ...changes })));
  const found = () => structureRules.flatMap(rules => rules.check(seen.again(), standard).map(({ line }) => line));
  expect(found()).toHaveLength(1);
  for (const rules of structureRules) await rules.mend(seen, standard, {});
  expect(found()).toEqual([]);
});

test('a language as computers name it is written as readers know it in a copy', async () => {
  const seen = inspect(
    await openPdf(handmade('A', { ...SOUND, catalog: SOUND.catalog.replace('(fr)', '(fr_FR.UTF-8)') })),
  );
  for (const rules of structureRules) await rules.mend(seen, 'A-2a', {});
  expect(textAt(seen.doc.catalog, 'Lang')).toBe('fr-FR');
});
