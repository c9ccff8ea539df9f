/** A name that Windows takes, whatever was typed. */
export function combinedFileName(typed: string): string {
  const stem = typed
    .replace(/\.pdf$/i, '')
    .replace(/[<>:"/\\|?*\p{Cc}\s]+/gu, ' ')
    .trim()
    .replace(/[. ]+$/, '');
  return `${stem || 'Fusion'}.pdf`;
}
