import { clamp } from '../../../shared/clamp';
import { escapeXml } from '../../../shared/xml';
import type { Size } from '../../geometry/geometry';
import { toEmu } from '../../officePackages/officeUnits';
import { NAMESPACES, XML_HEADER } from '../../officePackages/officeXml';
import { hexColor } from '../pages/windowsLook';
import type { SlidePage, SlideRun, SlideText } from './slideText';

/** In hundredths of a point: PowerPoint takes no others. */
const [MIN_SIZE, MAX_SIZE, MAX_STEP] = [100, 400_000, 158_400];
/** Of a line: with more, it offers to repair the file. */
const MOST_TABS = 32;
const PAPER = '<a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill>';
/** For programs that break lines all the same. */
const SPARE_WIDTH = 0.04;

const ALIGNMENTS = { left: 'l', center: 'ctr', right: 'r', justify: 'just' };
/** By which a missing font is replaced: with serifs, without, or as typewriters have it. */
const PITCH_FAMILIES = { times: 18, helvetica: 34, courier: 49 };
/** Where the spare width goes. */
const SHARE_BEFORE = { left: 0, center: 0.5, right: 1, justify: 0 };

interface Place {
  x: number;
  y: number;
  scale: number;
}

export const THREE_NAMESPACES = `xmlns:a="${NAMESPACES.drawing}" xmlns:r="${NAMESPACES.relationships}" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"`;
export const MASTER_COLORS = '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>';

export const shapeTree = (shapes = '') =>
  '<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>' +
  '<p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>' +
  `${shapes}</p:spTree>`;

/** The picture, as large as the slide allows, with the texts over it. */
export function slideXml(page: SlidePage, number: number, slide: Size): string {
  const scale = Math.min(slide.width / page.width, slide.height / page.height);
  const [width, height] = [page.width * scale, page.height * scale];
  const place = { x: (slide.width - width) / 2, y: (slide.height - height) / 2, scale };
  const texts = page.texts ?? [];
  const picture =
    `<p:pic><p:nvPicPr><p:cNvPr id="2" name="Page ${number}" descr="Page ${number}"/>` +
    '<p:cNvPicPr><a:picLocks noChangeAspect="1"/></p:cNvPicPr><p:nvPr/></p:nvPicPr>' +
    '<p:blipFill><a:blip r:embed="rId2"/><a:stretch><a:fillRect/></a:stretch></p:blipFill>' +
    `<p:spPr>${frame(place.x, place.y, width, height)}</p:spPr></p:pic>`;
  const boxes = texts.map((text, index) => textBoxXml(text, index + 3, place));
  return `${XML_HEADER}<p:sld ${THREE_NAMESPACES}><p:cSld>${shapeTree(picture + boxes.join(''))}</p:cSld>${MASTER_COLORS}</p:sld>`;
}

const frame = (x: number, y: number, width: number, height: number) =>
  `<a:xfrm><a:off x="${toEmu(x)}" y="${toEmu(y)}"/><a:ext cx="${toEmu(width)}" cy="${toEmu(height)}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;

function textBoxXml(box: SlideText, id: number, place: Place): string {
  const { scale } = place;
  const width = Math.max(1, box.width * scale);
  const spare = width * SPARE_WIDTH;
  const left = place.x + box.x * scale - spare * SHARE_BEFORE[box.align];
  const height = Math.max(1, box.height * scale);
  const paragraphs = box.lines.map(({ runs, step, tabs }) => {
    const spacing = step ? `<a:lnSpc><a:spcPts val="${Math.min(hundredths(step * scale), MAX_STEP)}"/></a:lnSpc>` : '';
    const stops = tabs
      .slice(0, MOST_TABS)
      .map(tab => `<a:tab pos="${toEmu(tab * scale)}" algn="l"/>`)
      .join('');
    const properties = `<a:pPr algn="${ALIGNMENTS[box.align]}">${spacing}${stops && `<a:tabLst>${stops}</a:tabLst>`}</a:pPr>`;
    return `<a:p>${properties}${runs.map(run => runXml(run, scale)).join('')}</a:p>`;
  });
  return (
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Texte ${id}"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr>` +
    `<p:spPr>${frame(left, place.y + box.y * scale, width + spare, height)}${box.hidesPicture ? PAPER : '<a:noFill/>'}</p:spPr>` +
    // In a font that is wider than that of the page, lines that break would lie over each other.
    '<p:txBody><a:bodyPr wrap="none" lIns="0" tIns="0" rIns="0" bIns="0" rtlCol="0"><a:noAutofit/></a:bodyPr><a:lstStyle/>' +
    `${paragraphs.join('')}</p:txBody></p:sp>`
  );
}

const hundredths = (points: number) => clamp(Math.round(points * 100), MIN_SIZE, MAX_SIZE);

function runXml({ text, size, font, family, bold, italic, color }: SlideRun, scale: number): string {
  const look = `lang="fr-FR" sz="${hundredths(size * scale)}"${bold ? ' b="1"' : ''}${italic ? ' i="1"' : ''} dirty="0"`;
  const typeface = `typeface="${escapeXml(font)}" pitchFamily="${PITCH_FAMILIES[family]}" charset="0"`;
  const fill = `<a:solidFill><a:srgbClr val="${hexColor(color)}"/></a:solidFill>`;
  return `<a:r><a:rPr ${look}>${fill}<a:latin ${typeface}/><a:cs ${typeface}/></a:rPr><a:t>${escapeXml(text)}</a:t></a:r>`;
}
