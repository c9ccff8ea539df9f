import { escapeXml } from '../../src/shared/xml.ts';

type Inline = (text: string) => string;

/**
 * What the manual's files use of Markdown, as HTML: paragraphs, headings, plain lists, tables, links, bold and `code`.
 * `level` is that of the file's title, and `findLink` gives the address of a link's target.
 */
export function toHtml(markdown: string, level: number, findLink: Inline): string {
  const inline = (text: string) => inlineHtml(text, findLink);
  return markdown
    .trim()
    .split(/\n{2,}/)
    .map(block => {
      const lines = block.split('\n');
      const [, marks, title] = /^(#+) (.+)$/.exec(block) ?? [];
      if (marks && title) return element(`h${level + marks.length - 1}`, inline(title));
      if (block.startsWith('|')) return table(lines, inline);
      if (/^(-|\d+\.) /.test(block)) return list(block, inline);
      return element('p', inline(lines.join(' ')));
    })
    .join('\n');
}

const element = (tag: string, content: string) => `<${tag}>${content}</${tag}>`;

function table([head = '', , ...rows]: string[], inline: Inline) {
  const row = (line: string, tag: string) => {
    const cells = line.slice(1, line.lastIndexOf('|')).split(/(?<!\\)\|/);
    return element('tr', cells.map(cell => element(tag, inline(cell.replaceAll('\\|', '|').trim()))).join(''));
  };
  const body = rows.map(line => row(line, 'td')).join('');
  return element('table', element('thead', row(head, 'th')) + element('tbody', body));
}

function list(block: string, inline: Inline) {
  // A long item goes on in the next line.
  const items = block.split(/\n(?=\S)/).map(item => item.replace(/^\S+ +/, '').replace(/\s*\n\s*/g, ' '));
  return element(block.startsWith('-') ? 'ul' : 'ol', items.map(item => element('li', inline(item))).join(''));
}

const inlineHtml = (text: string, findLink: Inline) =>
  text
    .split(/`([^`]+)`/)
    .map((part, index) => {
      if (index % 2) return element('code', escapeXml(part));
      return (
        escapeXml(part)
          .replace(/\[([^\]]+)\]\(([^)]+)\)/g, (_, words, target) => `<a href="${findLink(target)}">${words}</a>`)
          // The browser gives `strong` a tag that only PDF 2.0 knows, and readers would leave out these words.
          .replace(/\*\*(.+?)\*\*/g, '<b>$1</b>')
      );
    })
    .join('');
