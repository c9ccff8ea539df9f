import { clamp } from '../../../shared/clamp';
import type { Size } from '../../geometry/geometry';
import { t } from '../../i18n';
import { imageInfo } from '../../officePackages/imageInfo';
import { toEmu } from '../../officePackages/officeUnits';
import { contentTypesXml, relationshipsXml, XML_HEADER } from '../../officePackages/officeXml';
import { type PackagePart, zipParts } from '../../officePackages/zipParts';
import { LAYOUT, MASTER, PRESENTATION_PROPERTIES, TABLE_STYLES, THEME, VIEW_PROPERTIES } from './slideMaster';
import type { SlidePage } from './slideText';
import { slideXml, THREE_NAMESPACES } from './slideXml';

/** The sides of a slide, in points: PowerPoint opens no file with others. */
const [MIN_SLIDE, MAX_SLIDE] = [72, 56 * 72];

const OFFICE_TYPE = 'application/vnd.openxmlformats-officedocument';

/** Beside its slides, with what each part is. */
const PARTS = [
  ['presentation', 'presentation.main'],
  ['slideMasters/slideMaster1', 'slideMaster'],
  ['slideLayouts/slideLayout1', 'slideLayout'],
  ['theme/theme1', 'theme'],
  ['presProps', 'presProps'],
  ['viewProps', 'viewProps'],
  ['tableStyles', 'tableStyles'],
] as const;

/** A PowerPoint presentation with a slide for each page. All slides are as large as the first page. */
export async function pagesToPptx(pages: readonly SlidePage[]): Promise<Uint8Array> {
  const [first] = pages;
  if (!first) throw new Error(t('Aucune page à convertir'));
  const slide = slideSize(first);
  const types = pages.map(({ image }) => imageInfo(image).type);

  return zipParts([
    ['[Content_Types].xml', typesOf(types)],
    ['_rels/.rels', relationshipsXml([{ type: 'officeDocument', target: 'ppt/presentation.xml' }])],
    ['ppt/presentation.xml', presentation(pages.length, slide)],
    [
      'ppt/_rels/presentation.xml.rels',
      relationshipsXml([
        { type: 'slideMaster', target: 'slideMasters/slideMaster1.xml' },
        { type: 'theme', target: 'theme/theme1.xml' },
        { type: 'presProps', target: 'presProps.xml' },
        { type: 'viewProps', target: 'viewProps.xml' },
        { type: 'tableStyles', target: 'tableStyles.xml' },
        ...pages.map((_, index) => ({ type: 'slide', target: `slides/slide${index + 1}.xml` })),
      ]),
    ],
    ['ppt/presProps.xml', PRESENTATION_PROPERTIES],
    ['ppt/viewProps.xml', VIEW_PROPERTIES],
    ['ppt/tableStyles.xml', TABLE_STYLES],
    ['ppt/slideMasters/slideMaster1.xml', MASTER],
    [
      'ppt/slideMasters/_rels/slideMaster1.xml.rels',
      relationshipsXml([
        { type: 'slideLayout', target: '../slideLayouts/slideLayout1.xml' },
        { type: 'theme', target: '../theme/theme1.xml' },
      ]),
    ],
    ['ppt/slideLayouts/slideLayout1.xml', LAYOUT],
    [
      'ppt/slideLayouts/_rels/slideLayout1.xml.rels',
      relationshipsXml([{ type: 'slideMaster', target: '../slideMasters/slideMaster1.xml' }]),
    ],
    ['ppt/theme/theme1.xml', THEME],
    ...pages.map((page, index): PackagePart => [`ppt/slides/slide${index + 1}.xml`, slideXml(page, index + 1, slide)]),
    ...pages.flatMap(({ image }, index): PackagePart[] => {
      const name = `media/image${index + 1}.${types[index]}`;
      return [
        [`ppt/${name}`, image],
        [
          `ppt/slides/_rels/slide${index + 1}.xml.rels`,
          relationshipsXml([
            { type: 'slideLayout', target: '../slideLayouts/slideLayout1.xml' },
            { type: 'image', target: `../${name}` },
          ]),
        ],
      ];
    }),
  ]);
}

/** The size of the page, unless it is too large or too small for a slide. */
function slideSize({ width, height }: Size): Size {
  const fit = Math.min(1, MAX_SLIDE / width, MAX_SLIDE / height);
  const grow = Math.max(1, MIN_SLIDE / (width * fit), MIN_SLIDE / (height * fit));
  const side = (length: number) => clamp(length * fit * grow, MIN_SLIDE, MAX_SLIDE);
  return { width: side(width), height: side(height) };
}

function typesOf(pictures: readonly string[]) {
  const parts = [...PARTS, ...pictures.map((_, index) => [`slides/slide${index + 1}`, 'slide'] as const)];
  return contentTypesXml(
    ['xml', ...new Set(pictures)],
    parts.map(([name, kind]) => [
      `ppt/${name}.xml`,
      kind === 'theme' ? `${OFFICE_TYPE}.theme+xml` : `${OFFICE_TYPE}.presentationml.${kind}+xml`,
    ]),
  );
}

/** The slides follow five other relationships. */
const presentation = (count: number, { width, height }: Size) =>
  `${XML_HEADER}<p:presentation ${THREE_NAMESPACES} saveSubsetFonts="1">` +
  '<p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst>' +
  `<p:sldIdLst>${Array.from({ length: count }, (_, index) => `<p:sldId id="${256 + index}" r:id="rId${6 + index}"/>`).join('')}</p:sldIdLst>` +
  `<p:sldSz cx="${toEmu(width)}" cy="${toEmu(height)}"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`;
