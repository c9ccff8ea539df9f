import { expect, test } from 'vitest';
import { asType, isOfType } from './valueTypes';
import { createPrefixes, readTree, writeTree } from './xmpTree';

const valueIn = (xml: string) => {
  const namespaces = 'xmlns:a="http://ns.adobe.com/xap/1.0/sType/ResourceRef#" xmlns:b="urn:b"';
  const rdf = `<r:RDF xmlns:r="http://www.w3.org/1999/02/22-rdf-syntax-ns#" ${namespaces}><r:Description><b:p`;
  return readTree(`${rdf}${xml}</b:p></r:Description></r:RDF>`).properties[0]?.value as NonNullable<
    ReturnType<typeof asType>
  >;
};

const list = (kind: string, ...items: string[]) =>
  `><r:${kind}>${items.map(item => `<r:li${item}</r:li>`).join('')}</r:${kind}>`;

test.each([
  // A value, the type that is wanted, and what becomes of it: nothing when it goes.
  ['>True', 'Boolean', '>True'],
  ['>true', 'Boolean', '>True'],
  ['>2.0', 'Integer', '>2'],
  ['>two', 'Integer', ''],
  ['>8/1', 'Rational', '>8/1'],
  ['>1997-07', 'Date', '>1997-07'],
  ['>D:20260101123456Z', 'Date', '>2026-01-01T12:34:56Z'],
  ['>yesterday', 'Date', ''],
  ['>application/pdf; version=1.4', 'MIMEType', '>application/pdf'],
  ['>Ann', 'Seq Text', list('Seq', '>Ann')],
  [list('Bag', '>Ann', '>Bob'), 'Seq Text', list('Seq', '>Ann', '>Bob')],
  [list('Seq', '>Ann', '>Bob'), 'Text', '>Ann, Bob'],
  ['>Rapport', 'Lang Alt', list('Alt', ' xml:lang="x-default">Rapport')],
  [list('Alt', '>Rapport', ' xml:lang="de">Bericht'), 'Lang Alt', list('Alt', ' xml:lang="de">Bericht')],
  [' r:parseType="Resource"><a:documentID>1</a:documentID><a:odd>2</a:odd>', 'ResourceRef', ' a:documentID="1">'],
  ['>text', 'ResourceRef', ''],
])('%s as %s', (written, type, wanted) => {
  const value = valueIn(written);
  expect(isOfType(value, type)).toBe(written === wanted);
  expect(asType(value, type)).toEqual(wanted ? valueIn(wanted) : undefined);
});

test('what was read is written again, with all that is said about it', () => {
  const xml = `<r:RDF xmlns:r="http://www.w3.org/1999/02/22-rdf-syntax-ns#" xmlns:a="urn:a" xmlns:b="urn:b"><r:Description a:x="1 &lt;">
    <b:y r:parseType="Resource"><r:value>1</r:value><a:unit>mm</a:unit></b:y><b:z><r:Bag><r:li a:x="2"/></r:Bag></b:z>
    </r:Description></r:RDF>`;
  const { properties, isSound } = readTree(xml);
  const written = writeTree(properties, createPrefixes()).join('\n');
  expect(isSound).toBe(true);
  expect(properties).toHaveLength(3);
  expect(
    readTree(`<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">${written}</rdf:RDF>`).properties,
  ).toEqual(properties);
});
