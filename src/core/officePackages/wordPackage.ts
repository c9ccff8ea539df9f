import { escapeXml } from '../../shared/xml';
import { t } from '../i18n';
import { imageInfo } from './imageInfo';
import { contentTypesXml, NAMESPACES, type Relationship, relationshipsXml, XML_HEADER } from './officeXml';
import { type PackagePart, zipParts } from './zipParts';

export const WORD_NAMESPACES =
  'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" ' +
  `xmlns:r="${NAMESPACES.relationships}" xmlns:a="${NAMESPACES.drawing}" ` +
  'xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" ' +
  'xmlns:pic="http://schemas.openxmlformats.org/drawingml/2006/picture"';

/** Text boxes came after the first version of the format. */
export const SHAPE_NAMESPACES =
  `${WORD_NAMESPACES} xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape" ` +
  'xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"';

const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

const PACKAGE_RELATIONSHIPS =
  `${XML_HEADER}<Relationships xmlns="${NAMESPACES.packageRelationships}">` +
  `<Relationship Id="rId1" Type="${NAMESPACES.relationships}/officeDocument" Target="word/document.xml"/>` +
  `<Relationship Id="rId2" Type="${NAMESPACES.packageRelationships}/metadata/core-properties" Target="docProps/core.xml"/></Relationships>`;

const propertiesXml = (title: string) =>
  `${XML_HEADER}<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" ` +
  `xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>${escapeXml(title)}</dc:title>` +
  `<dc:creator>${escapeXml(t('Ostrel PDF (VEXA Duzavevirare)'))}</dc:creator></cp:coreProperties>`;

/** Without it, Word opens a file as one of its version of 2007. */
const SETTINGS =
  `${XML_HEADER}<w:settings ${WORD_NAMESPACES}><w:compat><w:compatSetting w:name="compatibilityMode" ` +
  'w:uri="http://schemas.microsoft.com/office/word" w:val="15"/></w:compat></w:settings>';

/** A Word file as it is written: what its text refers to comes first, and is named there by the id of its relationship. */
export class WordPackage {
  readonly #relationships: Relationship[] = [];
  /** The parts in the folder "word" by their names. */
  readonly #parts = new Map<string, { type: string; content: string }>();
  readonly #pictures: PackagePart[] = [];

  constructor() {
    this.addPart('settings', SETTINGS);
  }

  /** Gives the id of the new relationship. */
  relate(relationship: Relationship): string {
    return `rId${this.#relationships.push(relationship)}`;
  }

  /** Adds a part beside the text, such as "styles" or "footer", and gives the id of its relationship. */
  addPart(type: string, content: string): string {
    const before = [...this.#parts.values()].filter(part => part.type === type).length;
    const name = before ? `${type}${before + 1}` : type;
    this.#parts.set(name, { type, content });
    return this.relate({ type, target: `${name}.xml` });
  }

  /** `file` is a PNG or JPEG picture. */
  addPicture(file: Uint8Array) {
    const id = this.#pictures.length + 1;
    const target = `media/image${id}.${imageInfo(file).type}`;
    this.#pictures.push([`word/${target}`, file]);
    return { id, relation: this.relate({ type: 'image', target }) };
  }

  /** `body` is the text, with the properties of its sections. */
  toFile(title: string, body: string, namespaces = WORD_NAMESPACES): Uint8Array {
    const types = Array.from(
      this.#parts,
      ([name, { type }]) => [`word/${name}.xml`, `${WORD_TYPE}.${type}+xml`] as const,
    );
    return zipParts([
      [
        '[Content_Types].xml',
        contentTypesXml(
          ['xml', 'png', 'jpeg'],
          [
            ['word/document.xml', `${WORD_TYPE}.document.main+xml`],
            ...types,
            ['docProps/core.xml', 'application/vnd.openxmlformats-package.core-properties+xml'],
          ],
        ),
      ],
      ['_rels/.rels', PACKAGE_RELATIONSHIPS],
      ['word/document.xml', `${XML_HEADER}<w:document ${namespaces}><w:body>${body}</w:body></w:document>`],
      ['word/_rels/document.xml.rels', relationshipsXml(this.#relationships)],
      ...Array.from(this.#parts, ([name, { content }]) => [`word/${name}.xml`, content] as const),
      // Pictures and links of a header or a note.
      ...[...this.#parts].flatMap(([name, { content }]) =>
        / r:(?:id|embed)="/.test(content)
          ? [[`word/_rels/${name}.xml.rels`, relationshipsXml(this.#relationships, content)] as const]
          : [],
      ),
      ['docProps/core.xml', propertiesXml(title)],
      ...this.#pictures,
    ]);
  }
}
