const LONGEST = 80;

/** Of a certificate of this name. */
export function certificateFileName(name: string, otherwise: string) {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: certificates may hold them, files may not
  const possible = name.replace(/[<>:"/\\|?*\x00-\x1f]/g, '_').trim();
  return `${possible.slice(0, LONGEST) || otherwise}.cer`;
}
