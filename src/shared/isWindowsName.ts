// biome-ignore lint/suspicious/noControlCharactersInRegex: Windows takes none of them
const REFUSED = /[<>:"/\\|?*\x00-\x1f]|[. ]$/;

/** Windows takes "rapport:2.pdf" and "nul.pdf" without complaint, and the document is nowhere to be found. */
export const isWindowsName = (name: string) => !REFUSED.test(name) && !deviceIn(name);

/** The device that Windows sees in a name, whatever extension follows: "nul" in "nul.pdf". */
export const deviceIn = (name: string) => /^(con|prn|aux|nul|(com|lpt)[\d¹²³])(?= *(\.|$))/i.exec(name)?.[0];
