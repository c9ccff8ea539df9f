import { t } from '../i18n';
import { type Package, resolvePart } from './package';
import { numberIn } from './values';
import { attribute, childrenNamed, rootOf, type XmlNode } from './xpsElement';

export interface XpsPageRef {
  /** The name of its part. */
  part: string;
  /** In XPS units; 0 when the document doesn't tell. */
  width: number;
  height: number;
  /** Of the places on it that links can lead to. */
  names: readonly string[];
  /** The part that lists it. */
  document: string;
}

/** The pages of all documents in the file, in reading order. */
export function pagesOf(parts: Package): XpsPageRef[] {
  const named = (node: XmlNode | undefined, name: string) => (node ? childrenNamed(node, name) : []);
  const source = (node: XmlNode) => resolvePart(attribute(node, 'Source') ?? '', node.part);

  // XPS and OpenXPS name the relationship differently up to its last word.
  const start = named(rootOf(parts, '/_rels/.rels'), 'Relationship').find(relationship =>
    attribute(relationship, 'Type')?.toLowerCase().endsWith('fixedrepresentation'),
  );
  const target = (start && attribute(start, 'Target')) ?? parts.names.find(name => name.endsWith('.fdseq'));
  if (!target) throw new Error(t('ce fichier XPS ne contient aucun document'));

  return named(rootOf(parts, resolvePart(target)), 'DocumentReference')
    .flatMap(document => named(rootOf(parts, source(document)), 'PageContent'))
    .map(page => ({
      part: source(page),
      width: numberIn(page, 'Width') ?? 0,
      height: numberIn(page, 'Height') ?? 0,
      names: page.properties
        .flatMap(property => childrenNamed(property, 'LinkTarget'))
        .flatMap(target => attribute(target, 'Name') ?? []),
      document: page.part,
    }));
}
