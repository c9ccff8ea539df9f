import { clamp } from '../../../shared/clamp';
import { escapeXml } from '../../../shared/xml';
import { hexOf } from '../../document/color';
import type { Size } from '../../document/geometry';
import { NAMESPACES, XML_HEADER } from '../package/officeXml';
import type { SlidePage, SlideText } from './slideText';

const EMU = 12_700;
export const toEmu = (points: number) => Math.round(points * EMU);

/** In hundredths of a point: PowerPoint takes no others. */
const [MIN_SIZE, MAX_SIZE] = [100, 400_000];
/** Other fonts are a little wider, and a line must not break. */
const SPARE_WIDTH = 0.04;

const ALIGNMENTS = { left: 'l', center: 'ctr', right: 'r', justify: 'just' };
/** Where the spare width goes. */
const SHARE_BEFORE = { left: 0, center: 0.5, right: 1, justify: 0 };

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

function textBoxXml(box: SlideText, id: number, place: { x: number; y: number; scale: number }): string {
  const { scale } = place;
  const align = box.align ?? 'left';
  const width = Math.max(1, box.width * scale);
  const spare = width * SPARE_WIDTH;
  const left = place.x + box.x * scale - spare * SHARE_BEFORE[align];
  const size = clamp(Math.round(box.size * scale * 100), MIN_SIZE, MAX_SIZE);
  const language = `lang="fr-FR" sz="${size}"`;
  const look = `${language}${box.bold ? ' b="1"' : ''}${box.italic ? ' i="1"' : ''} dirty="0"`;
  const font = box.font && escapeXml(box.font);
  const inner =
    (box.color ? `<a:solidFill><a:srgbClr val="${hexOf(box.color).slice(1).toUpperCase()}"/></a:solidFill>` : '') +
    (font ? `<a:latin typeface="${font}"/><a:cs typeface="${font}"/>` : '');
  // The first line stands where its font puts it, and each other one as far below as on the page.
  const spacing = box.lineSpacing && Math.round(box.lineSpacing * scale * 100);
  const paragraphs = box.text.split('\n').map((line, index) => {
    const distance = index && spacing ? `<a:lnSpc><a:spcPts val="${spacing}"/></a:lnSpc>` : '';
    const run = line && `<a:r><a:rPr ${look}>${inner}</a:rPr><a:t>${escapeXml(line)}</a:t></a:r>`;
    return `<a:p><a:pPr algn="${ALIGNMENTS[align]}">${distance}</a:pPr>${run}<a:endParaRPr ${language} dirty="0"/></a:p>`;
  });
  return (
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Texte ${id}"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr>` +
    `<p:spPr>${frame(left, place.y + box.y * scale, width + spare, Math.max(1, box.height * scale))}<a:noFill/></p:spPr>` +
    '<p:txBody><a:bodyPr wrap="square" lIns="0" tIns="0" rIns="0" bIns="0" rtlCol="0"><a:noAutofit/></a:bodyPr><a:lstStyle/>' +
    `${paragraphs.join('')}</p:txBody></p:sp>`
  );
}
