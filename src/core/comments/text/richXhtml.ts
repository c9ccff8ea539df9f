// The formatted text of a comment as PDF readers keep it (ISO 32000, 12.7.3.4). Files come from anywhere: their XHTML
// is read here in one pass, and never becomes markup of a page.
import { escapeXml, unescapeXml } from '../../../shared/xml';
import { hexOf, type Rgb } from '../../geometry/color';
import type { TextAlign } from '../../textStyle/textStyle';
import type { RichTextRun } from '../annotation';
import { normalizeRuns, type RunStyle, runSize, sameRunStyle } from './richText';

/** What the whole text has in common. */
export interface RichTextBase {
  /** In points. */
  fontSize: number;
  color: Rgb;
  align?: TextAlign;
  family?: string;
  /** A multiple of the text size. */
  lineHeight?: number;
}

export function richTextXhtml(runs: readonly RichTextRun[], base: RichTextBase): string {
  const { fontSize, color, align = 'left', family = 'Helvetica', lineHeight } = base;
  const style = [
    `font-size:${fontSize}pt`,
    `text-align:${align}`,
    `color:${hexOf(color)}`,
    `font-family:${family}`,
    ...(lineHeight ? [`line-height:${rounded(fontSize * lineHeight, 2)}pt`] : []),
  ];
  const pieces = normalizeRuns(runs).map(run => run.text.split('\n').map(text => spanOf({ ...run, text }, fontSize)));
  const body = pieces.map(lines => lines.join('</p><p dir="ltr">')).join('');
  return (
    '<?xml version="1.0"?><body xmlns="http://www.w3.org/1999/xhtml" ' +
    'xmlns:xfa="http://www.xfa.org/schema/xfa-data/1.0/" xfa:APIVersion="OstrelPDF:1.0.0" xfa:spec="2.0.2" ' +
    `style="${escapeXml(style.join(';'))}"><p dir="ltr">${body}</p></body>`
  );
}

function spanOf(run: RichTextRun, fontSize: number) {
  const text = escapeXml(run.text);
  const lines = [run.underline && 'underline', run.strike && 'line-through'].filter(Boolean);
  const style = [
    run.bold && 'font-weight:bold',
    run.italic && 'font-style:italic',
    lines.length > 0 && `text-decoration:${lines.join(' ')}`,
    run.script && `vertical-align:${run.script === 'sup' ? 'super' : 'sub'}`,
    run.script && `font-size:${rounded(runSize(fontSize, run), 1)}pt`,
  ].filter(Boolean);
  return text && style.length > 0 ? `<span style="${style.join(';')}">${text}</span>` : text;
}

const rounded = (value: number, decimals: number) => Number(value.toFixed(decimals));

/** Null when it holds no text. */
export function parseRichTextXhtml(xhtml: string): RichTextRun[] | null {
  const text = withoutComments(xhtml);
  const body = /<body(?![\w:.-])([^<>]*)>/i.exec(text);
  const content = body ? text.slice(body.index + body[0].length) : text;
  const elements = openElements(elementStyle('body', body?.[1] ?? '', {}));
  const runs: RichTextRun[] = [];
  let breaks = '';
  const addText = (style: RunStyle, text: string) => {
    const last = runs.at(-1);
    // A break has no look of its own: between two texts that look alike, it doesn't part them.
    if (last && sameRunStyle(last, style)) last.text += breaks + text;
    else runs.push({ text: breaks }, { ...style, text });
    breaks = '';
  };
  let hasParagraph = false;
  const parts = content.match(/<[^<>]*>|[^<]+|</g) ?? [];
  for (const [index, part] of parts.entries()) {
    const tag = TAG.exec(part);
    if (!tag) {
      const isLayout = INDENT.test(part) && (isEdge(parts[index - 1]) || isEdge(parts[index + 1]));
      if (!isLayout && !DECLARATION.test(part)) addText(elements.style(), textOf(part));
      continue;
    }
    const [, closes, anyCase = '', attributes = ''] = tag;
    const name = anyCase.toLowerCase();
    if (closes) {
      if (name === 'body') break;
      elements.close(name);
      continue;
    }
    const isParagraph = name === 'p' || name === 'div';
    if (name === 'br' || (isParagraph && hasParagraph)) breaks += '\n';
    hasParagraph ||= isParagraph;
    if (name !== 'br' && !attributes.endsWith('/')) elements.open(name, attributes);
  }
  addText({}, '');
  const normal = normalizeRuns(runs);
  return normal.length > 0 ? normal : null;
}

function openElements(bodyStyle: RunStyle) {
  const open: { name: string; style: RunStyle }[] = [];
  /** By name, so that closing tags of elements that were never opened cost nothing. */
  const counts = new Map<string, number>();
  const style = () => open.at(-1)?.style ?? bodyStyle;
  const count = (name: string, change: number) => counts.set(name, (counts.get(name) ?? 0) + change);
  return {
    style,
    open(name: string, attributes: string) {
      open.push({ name, style: elementStyle(name, attributes, style()) });
      count(name, 1);
    },
    /** With all that is open in it. */
    close(name: string) {
      const before = counts.get(name) ?? 0;
      while (before > 0 && counts.get(name) === before) count(open.pop()?.name ?? name, -1);
    },
  };
}

const TAG = /^<(\/?)([a-z][\w:.-]*)([^<>]*)>$/i;
const DECLARATION = /^<[!?]/;
/** What programs put between the elements to make the file readable. */
const INDENT = /^ *[\t\r\n][ \t\r\n]*$/;
const isEdge = (part: string | undefined) => part === undefined || /^<\/?(?:p|div|body)(?![\w:.-])/i.test(part);

/** An unclosed comment goes on to the end. */
const withoutComments = (xhtml: string) =>
  xhtml
    .split('<!--')
    .map((part, index) => (index === 0 ? part : part.includes('-->') ? part.slice(part.indexOf('-->') + 3) : ''))
    .join('');

const textOf = (part: string) =>
  unescapeXml(part.replace(/[ \t\r\n]+/g, spaces => (/[\t\r\n]/.test(spaces) ? ' ' : spaces))).replace(/\r\n?/g, '\n');

/** The look of what an element holds. */
function elementStyle(name: string, attributes: string, parent: RunStyle): RunStyle {
  const [, inDouble, inSingle] = /\sstyle\s*=\s*(?:"([^"]*)"|'([^']*)')/i.exec(attributes) ?? [];
  const properties = new Map(
    (inDouble ?? inSingle ?? '')
      .toLowerCase()
      .split(';')
      .map(property => {
        const [key = '', ...value] = property.split(':');
        return [key.trim(), value.join(':').trim()];
      }),
  );
  const css = (key: string) => properties.get(key) ?? '';
  const weight = css('font-weight');
  const slant = css('font-style');
  const lines = `${css('text-decoration')} ${css('text-decoration-line')}`;
  const isBold = parent.bold || /^(?:b|strong)$/.test(name) || /bold|\b[6-9]00\b/.test(weight);
  const isItalic = parent.italic || /^(?:i|em)$/.test(name) || /italic|oblique/.test(slant);
  const isStruck = parent.strike || /^(?:s|strike|del)$/.test(name) || lines.includes('line-through');
  const script = scriptOf(name, css('vertical-align'), parent.script);
  return {
    ...(isBold && !/normal|\b[1-4]00\b/.test(weight) && { bold: true }),
    ...(isItalic && slant !== 'normal' && { italic: true }),
    ...((parent.underline || name === 'u' || lines.includes('underline')) && { underline: true }),
    ...(isStruck && { strike: true }),
    ...(script && { script }),
  };
}

function scriptOf(name: string, align: string, usual: RunStyle['script']): RunStyle['script'] {
  if (align === 'baseline') return undefined;
  if (name === 'sub' || align === 'sub' || align.startsWith('-')) return 'sub';
  const isRaised = /^[\d.]+(?:pt|px|%)$/.test(align) && Number.parseFloat(align) > 0;
  return name === 'sup' || align === 'super' || align.startsWith('+') || isRaised ? 'sup' : usual;
}
