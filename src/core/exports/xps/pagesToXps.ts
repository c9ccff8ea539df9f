import { escapeXml } from '../../../shared/xml';
import { t } from '../../i18n';
import { imageInfo } from '../../officePackages/imageInfo';
import { contentTypesXml, NAMESPACES } from '../../officePackages/officeXml';
import { type PackagePart, zipParts } from '../../officePackages/zipParts';
import type { RenderedPage } from '../pages/renderedPage';
import { fontAdvance, glyphsMarkup, round } from './glyphsMarkup';
import { XPS_UNITS, type XpsText } from './xpsTexts';

export interface XpsPage extends RenderedPage {
  texts?: readonly XpsText[];
}

export interface XpsOptions {
  /** The standard of ECMA in place of Microsoft's. */
  openXps: boolean;
  /** A TrueType font for the texts. Without it there are none. */
  font?: Uint8Array | undefined;
}

const HEADER = '<?xml version="1.0" encoding="UTF-8"?>\n';
const XPS = 'http://schemas.microsoft.com/xps/2005/06';
const OPEN_XPS = 'http://schemas.openxps.org/oxps/v1.0';
const CORE = 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties';
const CORE_TYPE = 'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties';

const FONT_PART = '/Documents/1/Resources/Fonts/LiberationSans-Regular.ttf';

const toXps = (points: number) => round((points * XPS_UNITS) / 72);

/** An XPS file that shows pictures of pages. Their texts lie over them unseen, to be searched and copied. */
export function pagesToXps(
  pages: readonly XpsPage[],
  title = t('Document'),
  { openXps, font }: XpsOptions = { openXps: false },
): Uint8Array {
  if (!pages.length) throw new Error(t('Aucune page à convertir'));
  const namespace = openXps ? OPEN_XPS : XPS;
  const advance = font && fontAdvance(font);
  const types = new Set<string>();
  let hasText = false;

  const sizes = pages.map(({ width, height }) => `Width="${toXps(width)}" Height="${toXps(height)}"`);
  const parts = pages.flatMap((page, index): PackagePart[] => {
    const { type, width, height } = imageInfo(page.image);
    const extension = type === 'jpeg' ? 'jpg' : type;
    types.add(extension);
    const image = `/Documents/1/Resources/Images/${index + 1}.${extension}`;
    const glyphs = advance ? (page.texts ?? []).map(text => glyphsMarkup(text, FONT_PART, advance)).join('') : '';
    if (glyphs) hasText = true;
    const [right, bottom] = [toXps(page.width), toXps(page.height)];
    const picture =
      `<Path Data="M 0,0 L ${right},0 ${right},${bottom} 0,${bottom} Z"><Path.Fill><ImageBrush ImageSource="${image}" ` +
      `Viewbox="0,0,${width},${height}" ViewboxUnits="Absolute" Viewport="0,0,${right},${bottom}" ViewportUnits="Absolute" TileMode="None"/></Path.Fill></Path>`;
    const needed = glyphs ? [image, FONT_PART] : [image];
    return [
      [
        `Documents/1/Pages/${index + 1}.fpage`,
        `${HEADER}<FixedPage xmlns="${namespace}" xml:lang="fr-FR" ${sizes[index]}>${picture}${glyphs}</FixedPage>`,
      ],
      [
        `Documents/1/Pages/_rels/${index + 1}.fpage.rels`,
        relationships(needed.map((target, rank) => [`R${rank + 1}`, `${namespace}/required-resource`, target])),
      ],
      [image.slice(1), page.image],
    ];
  });

  const contents = sizes.map((size, index) => `<PageContent Source="Pages/${index + 1}.fpage" ${size}/>`).join('');
  return zipParts([
    ['[Content_Types].xml', contentTypesXml([...XPS_TYPES, ...types, ...(hasText ? [FONT_TYPE] : [])])],
    [
      '_rels/.rels',
      relationships([
        ['R0', `${namespace}/fixedrepresentation`, '/FixedDocSeq.fdseq'],
        ['R1', CORE_TYPE, '/docProps/core.xml'],
      ]),
    ],
    [
      'docProps/core.xml',
      `${HEADER}<cp:coreProperties xmlns:cp="${CORE}" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>${escapeXml(title)}</dc:title><dc:creator>Ostrel PDF</dc:creator></cp:coreProperties>`,
    ],
    [
      'FixedDocSeq.fdseq',
      `${HEADER}<FixedDocumentSequence xmlns="${namespace}"><DocumentReference Source="/Documents/1/FixedDoc.fdoc"/></FixedDocumentSequence>`,
    ],
    ['Documents/1/FixedDoc.fdoc', `${HEADER}<FixedDocument xmlns="${namespace}">${contents}</FixedDocument>`],
    ...parts,
    ...(font && hasText ? [[FONT_PART.slice(1), font] as const] : []),
  ]);
}

const relationships = (entries: readonly (readonly [id: string, type: string, target: string])[]) =>
  `${HEADER}<Relationships xmlns="${NAMESPACES.packageRelationships}">${entries
    .map(([id, type, target]) => `<Relationship Id="${id}" Type="${type}" Target="${target}"/>`)
    .join('')}</Relationships>`;

const XPS_TYPES = [
  ['fdseq', 'application/vnd.ms-package.xps-fixeddocumentsequence+xml'],
  ['fdoc', 'application/vnd.ms-package.xps-fixeddocument+xml'],
  ['fpage', 'application/vnd.ms-package.xps-fixedpage+xml'],
  ['xml', 'application/vnd.openxmlformats-package.core-properties+xml'],
] as const;
const FONT_TYPE = ['ttf', 'application/vnd.ms-opentype'] as const;
