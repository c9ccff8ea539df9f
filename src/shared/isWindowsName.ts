/** Windows takes "rapport:2.pdf" and "nul.pdf" without complaint, and the document is nowhere to be found. */
export const isWindowsName = (name: string) => !/[<>:"/\\|?*]|[. ]$/.test(name) && !deviceIn(name);

/** The device that Windows sees in a name, whatever extension follows: "nul" in "nul.pdf". */
export const deviceIn = (name: string) => /^(con|prn|aux|nul|(com|lpt)[\d¹²³])(?= *(\.|$))/i.exec(name)?.[0];
