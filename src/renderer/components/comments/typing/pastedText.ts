// Formatted text on its way from and to other programs.
import type { RichTextRun } from '../../../../core/comments/annotation';
import { hasRichStyle, normalizeRuns, plainText, type RunStyle } from '../../../../core/comments/text/richText';

const ESCAPES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\n': '<br>' };

/** For the clipboard. */
export function runsToHtml(runs: readonly RichTextRun[]) {
  const tagsOf = ({ bold, italic, underline, strike, script }: RichTextRun) =>
    [script, strike && 's', underline && 'u', italic && 'i', bold && 'b'].filter(tag => typeof tag === 'string');
  return runs
    .map(run =>
      tagsOf(run).reduce(
        (html, tag) => `<${tag}>${html}</${tag}>`,
        run.text.replace(/[&<>\n]/g, sign => ESCAPES[sign] ?? sign),
      ),
    )
    .join('');
}

const UNSEEN = 'style, script, title, template, noscript, textarea, select';
const PARAGRAPH =
  'div, p, li, ul, ol, tr, table, h1, h2, h3, h4, h5, h6, blockquote, pre, section, article, header, footer';

/** The style of an element: only what a comment can have of its own. Once on, a format stays on within its element. */
function styleOf(element: HTMLElement, inherited: RunStyle): RunStyle {
  const { fontWeight, fontStyle, textDecoration, textDecorationLine, verticalAlign } = element.style;
  const decoration = `${textDecoration} ${textDecorationLine}`;
  // Some programs put all of a text into a bold element that is not to be bold.
  const isBold = fontWeight ? fontWeight === 'bold' || Number(fontWeight) >= 600 : element.matches('b, strong');
  const isSub = element.matches('sub') || verticalAlign === 'sub';
  const isSup = element.matches('sup') || verticalAlign === 'super';
  return {
    ...inherited,
    ...(isBold && { bold: true }),
    ...((element.matches('i, em') || fontStyle === 'italic') && { italic: true }),
    ...((element.matches('u') || decoration.includes('underline')) && { underline: true }),
    ...((element.matches('s, strike, del') || decoration.includes('line-through')) && { strike: true }),
    ...(isSub ? { script: 'sub' } : isSup && { script: 'sup' }),
  };
}

/** The text of an element with its formats. Nothing else of it is taken. */
export function htmlToRuns(root: Element): RichTextRun[] {
  const runs: RichTextRun[] = [];
  const isAtLineStart = () => !runs.length || /\n$/.test(runs.at(-1)?.text ?? '');
  const beginLine = () => void (isAtLineStart() || runs.push({ text: '\n' }));
  let isAfterParagraph = false;

  function readText(written: string, style: RunStyle) {
    // As browsers show it: they write neighbouring spaces with no-break spaces among them.
    const text = written.replace(/[ \t\r\n]+/g, ' ').replace(/\xa0(?= )|(?<= )\xa0/g, ' ');
    if (isAfterParagraph && text === ' ') return;
    if (isAfterParagraph) beginLine();
    isAfterParagraph = false;
    const shown = isAtLineStart() ? text.replace(/^ /, '') : text;
    if (shown) runs.push({ ...style, text: shown });
  }
  function read(node: Node, style: RunStyle) {
    if (node instanceof Text) return readText(node.data, style);
    if (!(node instanceof HTMLElement) || node.matches(UNSEEN)) return;
    if (node.matches('br')) return void runs.push({ text: '\n' });
    const isParagraph = node.matches(PARAGRAPH);
    if (isParagraph) beginLine();
    if (node.matches('td + td, th + th, td + th, th + td')) runs.push({ text: ' ' });
    const own = styleOf(node, style);
    for (const child of node.childNodes) read(child, own);
    if (isParagraph) isAfterParagraph = true;
  }
  read(root, {});
  if (runs.at(-1)?.text === '\n') runs.pop();
  return normalizeRuns(runs);
}

/** Formatted text as such, any other as a text that takes the look of its place. A picture alone is an empty one. */
export function pastedText(data: DataTransfer): string | RichTextRun[] {
  const html = data.getData('text/html');
  // Nothing that a parsed document names is loaded or run.
  const runs = html ? htmlToRuns(new DOMParser().parseFromString(html, 'text/html').body) : [];
  if (hasRichStyle(runs)) return runs;
  return (data.getData('text/plain') || plainText(runs)).replace(/\r\n?/g, '\n');
}

export function copyText(data: DataTransfer, runs: readonly RichTextRun[]) {
  data.setData('text/plain', plainText(runs));
  data.setData('text/html', runsToHtml(runs));
}
