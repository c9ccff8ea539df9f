// Lists of fonts, as users type them.
import { withoutSubsetTag } from '../pdfFonts/fontNames';

const plain = (name: string) => name.toLowerCase().replace(/[\s_-]+/g, '');

/** The names in a list. Of two that differ in spaces, hyphens or case only, the first stays. */
export function fontListNames(list: string): string[] {
  const names = new Map<string, string>();
  for (const piece of list.split(/[,;\n]+/)) {
    const name = piece.replace(/\s+/g, ' ').trim();
    if (plain(name) && !names.has(plain(name))) names.set(plain(name), name);
  }
  return [...names.values()];
}

/** Whether the list names a /BaseFont, in whatever style. Nothing for a list without names. */
export function fontListMatcher(list: string): ((baseFont: string) => boolean) | undefined {
  const listed = fontListNames(list).map(plain);
  if (listed.length === 0) return undefined;
  return baseFont => {
    const name = plain(withoutSubsetTag(baseFont).replace(/,.*/s, ''));
    return listed.some(start => name.startsWith(start) && STYLE.test(name.slice(start.length)));
  };
}

const STYLE = /^(?:$|ps|mt|bold|italic|oblique|regular|light|semibold|black)/;
