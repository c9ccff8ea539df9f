const ELSEWHERE = String.raw`["']?\s*(?:https?:)?//[^\s"'>]`;
const LOADED = new RegExp(
  [
    String.raw`\s(?:src|srcset|poster|background)\s*=\s*${ELSEWHERE}`,
    String.raw`(?:url\(|@import)\s*${ELSEWHERE}`,
    String.raw`<link\s(?=[^>]{0,999}stylesheet)[^>]{0,999}href\s*=\s*${ELSEWHERE}`,
  ].join('|'),
  'i',
);

/** Whether a web page shows something that lies on a server: a picture, a style or the like. */
export const needsWeb = (html: string) => LOADED.test(html);
