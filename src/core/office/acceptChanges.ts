import { joinBytes } from '../../shared/joinBytes';
import { replaceEntries } from '../zip/replaceEntries';
import { unpacked, type ZipEntry, zipEntries } from '../zip/zipEntries';

const WORD_TEXT = /^word\/(?:document|footnotes|endnotes|header|footer)\d*\.xml$/;
const PARAGRAPH = /<w:p(?: [^>]*)?>(?:(?!<w:p[ >]|<\/w:p>).)*<\/w:p>/gs;
/** In bytes: a document of thousands of pages has less. */
const LONGEST = 64 * 1024 ** 2;

/**
 * A Word or OpenDocument text as it reads once all changes are accepted that were followed in it. Office suites print what
 * was deleted along with the rest. Other files, and damaged ones, stay as they are.
 */
export function acceptChanges(bytes: Uint8Array): Uint8Array {
  const entries = zipEntries(bytes);
  const replaced = new Map<ZipEntry, Uint8Array>();
  try {
    for (const entry of entries) {
      const accept = WORD_TEXT.test(entry.name) ? acceptInWord : entry.name === 'content.xml' ? acceptInOdt : undefined;
      const text = accept && textOf(entry);
      const accepted = text && accept(text);
      if (accepted && accepted !== text) replaced.set(entry, new TextEncoder().encode(accepted));
    }
  } catch {
    return bytes;
  }
  return replaced.size ? replaceEntries(bytes, entries, replaced) : bytes;
}

function textOf(entry: ZipEntry) {
  const parts: Uint8Array[] = [];
  let length = 0;
  for (const part of unpacked(entry)) {
    length += part.length;
    if (length > LONGEST) return undefined;
    parts.push(part);
  }
  return new TextDecoder().decode(joinBytes(parts));
}

function acceptInWord(text: string) {
  if (!/<w:(?:del|ins|moveFrom|moveTo)[ >]/.test(text)) return text;
  return ['w:del', 'w:moveFrom']
    .reduce(without, text)
    .replace(PARAGRAPH, (paragraph, at, whole) => {
      const isGone = /<w:(?:del|moveFrom) [^>]*\/>/.test(paragraph) && !/<w:r[ >]/.test(paragraph);
      // A cell or a note has to end with a paragraph.
      return isGone && !whole.startsWith('</', at + paragraph.length) ? '' : paragraph;
    })
    .replace(/<\/?w:(?:ins|moveTo)(?:[ /][^>]*)?>/g, '');
}

/** What was deleted lies before the text. */
const acceptInOdt = (text: string) =>
  without(text, 'text:tracked-changes').replace(/<text:change(?:-start|-end)? [^>]*\/>/g, '');

/** Without the elements of this name that hold something. */
function without(text: string, name: string) {
  const start = new RegExp(`<${name}(?: [^>]*[^/>])?>`, 'g');
  const end = `</${name}>`;
  let [left, from] = ['', 0];
  for (let found = start.exec(text); found; found = start.exec(text)) {
    const to = text.indexOf(end, start.lastIndex);
    if (to < 0) break;
    left += text.slice(from, found.index);
    from = to + end.length;
    start.lastIndex = from;
  }
  return left + text.slice(from);
}
