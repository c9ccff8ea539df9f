/** Windows takes "rapport:2.pdf" and "nul.pdf" without complaint, and the document is nowhere to be found. */
export const isWindowsName = (name: string) => !/[<>:"/\\|?*]|[. ]$|^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i.test(name);
