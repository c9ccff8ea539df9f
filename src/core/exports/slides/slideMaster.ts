// What every presentation needs beside its slides: without one of these parts PowerPoint offers to repair it.
import { NAMESPACES, XML_HEADER } from '../../officePackages/officeXml';
import { LINK_COLOR } from '../pages/windowsLook';
import { MASTER_COLORS, shapeTree, THREE_NAMESPACES } from './slideXml';

const ACCENTS = ['4472C4', 'ED7D31', 'A5A5A5', 'FFC000', '5B9BD5', '70AD47'];
const accents = ACCENTS.map((_, index) => `accent${index + 1}`);

const rgb = (name: string, color: string) => `<a:${name}><a:srgbClr val="${color}"/></a:${name}>`;
const COLORS = [
  '<a:dk1><a:sysClr val="windowText" lastClr="000000"/></a:dk1>',
  '<a:lt1><a:sysClr val="window" lastClr="FFFFFF"/></a:lt1>',
  rgb('dk2', '44546A'),
  rgb('lt2', 'E7E6E6'),
  ...ACCENTS.map((color, index) => rgb(`accent${index + 1}`, color)),
  rgb('hlink', LINK_COLOR),
  rgb('folHlink', '954F72'),
].join('');

const fonts = (name: string, latin: string) =>
  `<a:${name}><a:latin typeface="${latin}"/><a:ea typeface=""/><a:cs typeface=""/></a:${name}>`;

const FILL = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
const FILLS = FILL.repeat(3);
const LINES = [6350, 12_700, 19_050].map(width => `<a:ln w="${width}">${FILL}</a:ln>`).join('');
const EFFECTS = '<a:effectStyle><a:effectLst/></a:effectStyle>'.repeat(3);

export const THEME =
  `${XML_HEADER}<a:theme xmlns:a="${NAMESPACES.drawing}" name="Ostrel PDF"><a:themeElements>` +
  `<a:clrScheme name="Office">${COLORS}</a:clrScheme>` +
  `<a:fontScheme name="Office">${fonts('majorFont', 'Calibri Light')}${fonts('minorFont', 'Calibri')}</a:fontScheme>` +
  `<a:fmtScheme name="Office"><a:fillStyleLst>${FILLS}</a:fillStyleLst><a:lnStyleLst>${LINES}</a:lnStyleLst>` +
  `<a:effectStyleLst>${EFFECTS}</a:effectStyleLst><a:bgFillStyleLst>${FILLS}</a:bgFillStyleLst></a:fmtScheme>` +
  '</a:themeElements><a:objectDefaults/><a:extraClrSchemeLst/></a:theme>';

const colorMap = { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' };
const COLOR_MAP = [...Object.entries(colorMap), ...[...accents, 'hlink', 'folHlink'].map(name => [name, name] as const)]
  .map(([name, color]) => `${name}="${color}"`)
  .join(' ');

const textStyle = (name: string, size: number) =>
  `<p:${name}><a:lvl1pPr><a:defRPr sz="${size}"/></a:lvl1pPr></p:${name}>`;

export const MASTER =
  `${XML_HEADER}<p:sldMaster ${THREE_NAMESPACES}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>${shapeTree()}</p:cSld>` +
  `<p:clrMap ${COLOR_MAP}/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/></p:sldLayoutIdLst>` +
  `<p:txStyles>${textStyle('titleStyle', 4400)}${textStyle('bodyStyle', 1800)}${textStyle('otherStyle', 1800)}</p:txStyles></p:sldMaster>`;

export const LAYOUT = `${XML_HEADER}<p:sldLayout ${THREE_NAMESPACES} type="blank" preserve="1"><p:cSld name="Vide">${shapeTree()}</p:cSld>${MASTER_COLORS}</p:sldLayout>`;

export const PRESENTATION_PROPERTIES = `${XML_HEADER}<p:presentationPr ${THREE_NAMESPACES}/>`;
export const VIEW_PROPERTIES = `${XML_HEADER}<p:viewPr ${THREE_NAMESPACES}><p:gridSpacing cx="72008" cy="72008"/></p:viewPr>`;
export const TABLE_STYLES = `${XML_HEADER}<a:tblStyleLst xmlns:a="${NAMESPACES.drawing}" def="{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}"/>`;
