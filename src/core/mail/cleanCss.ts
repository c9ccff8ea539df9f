import { allowedPicture, type PictureAddress } from './pictures';

/** A CSS escape: what it hides must be seen before anything is looked for. */
function unescapeCss(_escape: string, hex?: string, character?: string) {
  const code = hex ? Number.parseInt(hex, 16) : 0;
  const letter = character ?? (code <= 0x10ffff ? String.fromCodePoint(code) : '');
  return /[\w\u0080-\u{10ffff}@(-]/u.test(letter) ? letter : '';
}

/** Styles from strangers, with pictures of the mail and nothing else that would have to be loaded. */
export const cleanCss = (css: string, addressOf: PictureAddress) =>
  css
    .replace(/\/\*.*?(?:\*\/|$)/gs, ' ')
    .replace(/\\(?:([\da-f]{1,6})\s?|([^\da-f]))/gis, unescapeCss)
    .replace(/<!--|-->/g, ' ')
    .replace(/</g, ' ')
    // Outlook's sheets have margins of their own, and each name of one begins a new page.
    .replace(/@page[^@{}]*\{[^{}]*\}?/gi, ' ')
    .replace(/@import[^;{}]*;?/gi, ' ')
    .replace(/(?<![\w-])page\s*:/gi, 'x-page:')
    // Fixed content would stand on every page, over the text.
    .replace(/(?<![\w-])position\s*:\s*fixed/gi, 'position:static')
    .replace(/(?<![\w-])(?:-webkit-)?(?:image-set|image|src|cross-fade)\s*\(/gi, 'none(')
    .replace(/url\(\s*(?:"([^"]*)"|'([^']*)'|([^)]*))\s*\)?/gi, (_url, double, single, bare) => {
      const address = allowedPicture((double ?? single ?? bare).trim(), addressOf);
      return address && !/["\n]/.test(address) ? `url("${address}")` : 'none';
    });
