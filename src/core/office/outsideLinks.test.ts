import { expect, test } from 'vitest';
import { processorTime } from '../../../test/processorTime';
import { withoutLoading, withoutLoadingFields, withoutOutsideLinks, withoutOutsideRelationships } from './outsideLinks';

const FILE = 'file:///home/user/secret.png';

test.each([
  ['a linked picture', `<draw:image xlink:href="${FILE}"/>`, '<draw:image xlink:href=""/>'],
  ['a disguised one', "<draw:image a='>' xlink:href='&#102;ile:///x'/>", `<draw:image a='>' xlink:href=""/>`],
  ['the way up', '<draw:image xlink:href="../../x.png"/>', '<draw:image xlink:href=""/>'],
  ['a server of the network', '<draw:image xlink:href="\\\\server\\x"/>', '<draw:image xlink:href=""/>'],
  ['an entity', `<!DOCTYPE a [<!ENTITY b SYSTEM "${FILE}">]><a/>`, '<!DOCTYPE a []><a/>'],
  ['a style of a drawing', `<svg><p fill="url(${FILE})"/></svg>`, '<svg><p fill="url()"/></svg>'],
  [
    'a drawing in the text',
    '<office:binary-data>PHN2Zz4=</office:binary-data>',
    '<office:binary-data></office:binary-data>',
  ],
])('%s goes', (_case, xml, cleaned) => {
  expect(withoutOutsideLinks(xml)).toBe(cleaned);
});

test.each([
  '<text:a xlink:href="https://example.org/">oui</text:a>',
  '<draw:image xlink:href="Pictures/1.png"/><draw:object xlink:href="./Object 1"/>',
  '<w:t>write src="http://example.org/a.png" in the page</w:t>',
  '<office:binary-data>\n iVBORw0KGgo=</office:binary-data>',
  '<!DOCTYPE svg [<!ENTITY ns_svg "http://www.w3.org/2000/svg">]><svg fill="url(#a)"/>',
])('%s stays', xml => {
  expect(withoutOutsideLinks(xml)).toBe(xml);
});

test('of relationships, those that only lead the reader somewhere stay', () => {
  const list = (target: string) => `<Relationships xmlns="http://schemas.example.org/">
    <Relationship Id="1" Type="http://x/image" Target="../media/a.png"/>
    <Relationship Id="2" Type="http://x/hyperlink" Target="https://example.org/" TargetMode="External"/>
    <Relationship Id="3" Type="http://x/image" Target="${target}" TargetMode="External"/></Relationships>`;
  expect(withoutOutsideRelationships(list(FILE))).toBe(list('about:blank'));
});

test('HTML loads nothing, and keeps its texts and inner pictures', () => {
  const html = `<link rel=stylesheet href=http://x/a.css><body background=${FILE}><img src='data:image/png;base64,AA'>
    <img src=//x/a.png><p style="background:url('http://x/b.png')">Été</p><a href="http://x/">là</a>`;
  expect(
    withoutLoading(html),
  ).toBe(`<no-link rel=stylesheet href=http://x/a.css><body background=""><img src='data:image/png;base64,AA'>
    <img src=""><p style="background:url('')">Été</p><a href="http://x/">là</a>`);
});

test('of the fields of an RTF text, only those that load something are lost', () => {
  const field = (word: string, text: string) => `{\\field{\\*\\${word}{\\rtlch\\fcs1 ${text}}}{\\fldrslt 1}}`;
  const rtf = field('fldinst', 'PAGE') + field('fldinst', 'HYPERLINK "http://x"');
  expect(withoutLoadingFields(rtf)).toBe(rtf);
  expect(withoutLoadingFields(field('fldinst', `INCLUDEPICTURE "${FILE}"`))).not.toContain('fldinst');
});

test.each([
  '<meta ',
  '<bindata ',
  '<!ENTITY ',
  'href="x:',
  'href=\'x:" ',
  'url(x:',
  '<a b="',
  '\\fldinst',
  '<svg src = ',
])('a text made of %j alone takes no time out of proportion to a harmless one', async piece => {
  const text = piece.repeat(200_000);
  const cleanAll = (text: string) =>
    processorTime(() => {
      for (const clean of [withoutOutsideLinks, withoutLoading, withoutLoadingFields, withoutOutsideRelationships])
        clean(text);
    });
  const usual = await cleanAll('a'.repeat(text.length));
  // Some take 40 times as long. A pattern that looks for the end of each piece in all that follows takes some 5,000 times.
  expect(await cleanAll(text)).toBeLessThan(400 * usual);
});
