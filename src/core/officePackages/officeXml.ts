import { escapeXml } from '../../shared/xml';

/** Each part of an office file begins with this line. */
export const XML_HEADER = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

export const NAMESPACES = {
  contentTypes: 'http://schemas.openxmlformats.org/package/2006/content-types',
  packageRelationships: 'http://schemas.openxmlformats.org/package/2006/relationships',
  /** The prefix "r". */
  relationships: OFFICE,
  /** The prefix "a". */
  drawing: 'http://schemas.openxmlformats.org/drawingml/2006/main',
} as const;

const TYPES: Readonly<Record<string, string>> = {
  rels: 'application/vnd.openxmlformats-package.relationships+xml',
  xml: 'application/xml',
  png: 'image/png',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
};

/** What is in the files with these extensions, and in `parts` that are something else. */
export const contentTypesXml = (
  extensions: readonly (string | readonly [extension: string, type: string])[],
  parts: readonly (readonly [name: string, type: string])[] = [],
) =>
  [
    `${XML_HEADER}<Types xmlns="${NAMESPACES.contentTypes}">`,
    ...['rels', ...extensions].map(each => {
      const [extension, type] = typeof each === 'string' ? [each, TYPES[each]] : each;
      return `<Default Extension="${extension}" ContentType="${type}"/>`;
    }),
    ...parts.map(([name, type]) => `<Override PartName="/${name}" ContentType="${type}"/>`),
    '</Types>',
  ].join('');

export interface Relationship {
  /** Such as "image" or "hyperlink". */
  type: string;
  target: string;
  /** An address, and no part of the package. */
  isExternal?: boolean;
}

/** The ids of the relationships are "rId1" and so on, in their order. A part has only those that are named in it. */
export const relationshipsXml = (relationships: readonly Relationship[], part?: string) =>
  `${XML_HEADER}<Relationships xmlns="${NAMESPACES.packageRelationships}">${relationships
    .map(({ type, target, isExternal }, index) =>
      part?.includes(`"rId${index + 1}"`) === false
        ? ''
        : `<Relationship Id="rId${index + 1}" Type="${OFFICE}/${type}" Target="${escapeXml(target)}"${
            isExternal ? ' TargetMode="External"' : ''
          }/>`,
    )
    .join('')}</Relationships>`;
