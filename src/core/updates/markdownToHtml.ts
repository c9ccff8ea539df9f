import { escapeXml } from '../../shared/xml';

const escapeHtml = (text: string) => escapeXml(text).replaceAll("'", '&#39;');

/** Stands for what is finished while the rest of its line is read. None is left in a source. */
const MARK = '\ue000';
const KEPT = new RegExp(`${MARK}(\\d+)${MARK}`, 'g');
const LINK = new RegExp(`\\[([^[\\]]+)\\]\\(((?:https?://|mailto:)[^\\s)${MARK}]{1,2000})\\)`, 'g');
const ADDRESS = new RegExp(`(^|[\\s(])(https?://[^\\s<${MARK}]*[^\\s<.,;:!?)${MARK}])`, 'g');

/** Tried in this order. What has no length set would take minutes for a text that was made for it. */
const EMPHASES: readonly (readonly [RegExp, string])[] = [
  [/()\*\*(?=\S)(.{1,1000}?)\*\*/g, 'strong'],
  [/()__(?=\S)(.{1,1000}?)__/g, 'strong'],
  [/(^|[^*\w])\*(?=\S)(.{1,1000}?)\*(?!\w)/g, 'em'],
  [/(^|\W)_(?=\S)(.{1,1000}?)_(?!\w)/g, 'em'],
  [/()~~(?=\S)(.{1,1000}?)~~/g, 'del'],
];

/** What stands in a line. No mark of emphasis counts inside code, links and addresses. */
export function inline(text: string): string {
  const kept: string[] = [];
  const keep = (html: string) => `${MARK}${kept.push(html) - 1}${MARK}`;
  const restore = (html: string) => html.replace(KEPT, (_, index) => kept[index] ?? '');
  const link = (address: string, label: string) => keep(`<a href="${address}">${restore(label)}</a>`);

  let html = escapeHtml(text.replaceAll(MARK, ''))
    .replace(/`([^`]+)`/g, (_, code) => keep(`<code>${code}</code>`))
    .replace(LINK, (_, label, address) => link(address, label))
    .replace(ADDRESS, (_, before, address) => before + link(address, address));
  for (const [marks, tag] of EMPHASES) html = html.replace(marks, `$1<${tag}>$2</${tag}>`);
  return restore(html);
}

const FENCE = /^ *```/;
const RULE = /^ *([-*_])(?: *\1){2,}$/;
const HEADING = /^ *(#{1,6}) +(.+)$/;
const ITEM = /^( *)([-*+]|\d+[.)]) +(.+)$/;
const QUOTE = /^ *> ?(.*)$/;

/**
 * The small Markdown in which release notes are written. They come from outside: all markup in the result is made here,
 * and links lead to http, https and mailto addresses only.
 */
export function markdownToHtml(source: string): string {
  let html = '';
  const lists: { kind: 'ul' | 'ol'; indent: number }[] = [];
  let paragraph: string[] = [];
  let quote: string[] = [];
  let code: string[] | undefined;
  let afterBlank = false;

  const joined = (lines: readonly string[]) => `<p>${lines.map(inline).join('<br>')}</p>`;
  function flush() {
    if (paragraph.length) html += joined(paragraph);
    if (quote.length) html += `<blockquote>${joined(quote)}</blockquote>`;
    paragraph = [];
    quote = [];
  }
  function closeLists(indent = -1) {
    while ((lists.at(-1)?.indent ?? -1) > indent) html += `</li></${lists.pop()?.kind}>`;
  }
  function closeAll() {
    flush();
    closeLists();
  }
  function endCode() {
    if (code) html += `<pre><code>${escapeHtml(code.join('\n'))}</code></pre>`;
    code = undefined;
  }

  function addItem(indent: number, kind: 'ul' | 'ol', text: string) {
    flush();
    closeLists(indent);
    const open = lists.at(-1);
    if (open?.indent === indent && open.kind !== kind) closeLists(indent - 1);
    if (lists.at(-1)?.indent === indent) html += '</li><li>';
    else {
      lists.push({ kind, indent });
      html += `<${kind}><li>`;
    }
    html += inline(text);
  }

  function addLine(line: string) {
    if (RULE.test(line)) {
      closeAll();
      html += '<hr>';
      return;
    }
    const [, marks, heading] = HEADING.exec(line) ?? [];
    if (marks && heading) {
      closeAll();
      const level = Math.min(marks.length + 2, 6);
      html += `<h${level}>${inline(withoutClosing(heading))}</h${level}>`;
      return;
    }
    const [, indent, marker, item] = ITEM.exec(line) ?? [];
    if (indent !== undefined && marker && item) return addItem(indent.length, /\d/.test(marker) ? 'ol' : 'ul', item);

    const quoted = QUOTE.exec(line)?.[1];
    if (quoted !== undefined) {
      if (paragraph.length || lists.length) closeAll();
      quote.push(quoted);
    } else if (lists.length && !afterBlank) {
      html += `<br>${inline(line.trim())}`;
    } else {
      if (quote.length || lists.length) closeAll();
      paragraph.push(line.trim());
    }
  }

  for (const written of source.replace(/\r\n?/g, '\n').replaceAll('\t', '    ').split('\n')) {
    const line = written.trimEnd();
    if (FENCE.test(line)) {
      if (code) endCode();
      else {
        closeAll();
        code = [];
      }
    } else if (code) code.push(written);
    else if (line) addLine(line);
    else flush();
    afterBlank = !line;
  }
  endCode();
  closeAll();
  return html;
}

/** A heading may end as it begins: `## Title ##`. */
function withoutClosing(heading: string) {
  let end = heading.length;
  while (heading[end - 1] === '#') end--;
  return heading[end - 1] === ' ' ? heading.slice(0, end).trimEnd() : heading;
}
