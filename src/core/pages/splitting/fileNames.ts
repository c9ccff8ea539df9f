import { plainName } from '../../../shared/plainName';

const LONGEST = 80;

/** What Windows takes as a file's or a folder's name, without an extension; `otherwise` when nothing is left of it. */
export function safeFileName(name: string, maxLength = LONGEST, otherwise = 'Partie'): string {
  const cut = plainName(name.replace(/[<>:"/\\|?*]/g, ' '))
    // A file that begins with a dot is hidden on Linux and macOS.
    .replace(/^[. ]+/, '')
    .trimEnd()
    .slice(0, maxLength)
    // Halves of characters: the cut may have gone through one.
    .replace(/\p{Cs}/gu, '')
    .replace(/[. ]+$/, '');
  // Windows keeps these for devices, whatever follows their first dot.
  return cut.replace(/^(con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i, '$1_') || otherwise;
}

/** Gives each file a name that no other has in its folder: "Titre.pdf", "Titre (2).pdf". */
export function uniqueNames() {
  const used = new Set<string>();
  return (stem: string, folder = '') => {
    const keyOf = (name: string) => `${folder}/${name}`.toLowerCase();
    let name = stem;
    for (let number = 2; used.has(keyOf(name)); number++) name = `${stem} (${number})`;
    used.add(keyOf(name));
    return `${name}.pdf`;
  };
}
