// What may leave the workstation of a text of the journal. Where a name might end is often unknown: it takes too much
// rather than too little.

const EXTENSIONS =
  `pdf docx? dotx? docm xls[xm]? xltx csv pptx? ppsx od[tsp] rtf txt html? xml eml msg jpe?g png gif bmp
  tiff? heic webp zip x?fdf wpd vsdx?`.split(/\s+/);
const EXTENSION = `\\.(${EXTENSIONS.join('|')})(?![\\p{L}\\p{N}])`;

/** Of a drive, a server, the masked home folder, or the root. */
const PATH_START = String.raw`(?:\b[a-z]:[\\/]|\\\\[^\\\s]+[\\/]|%USERPROFILE%|(?<![\p{L}\p{N}/)\]])/(?=[^\s/]))`;
const ADDRESS_START = '\\b(?:file|https?)://';
/** Names have spaces and apostrophes. */
const IN_PATH = '(?:(?! · )[^\\n"«»“”„<>|])';

/** Stands for the dot of a name that is dealt with. */
const DOT = '\0';

const pattern = (source: string) => new RegExp(source, 'gimu');

const STEPS: readonly [RegExp, (match: string, ...groups: string[]) => string][] = [
  [/\0/g, () => ''],
  // Of a place in the program's own scripts the file stays, and nothing of what comes before it.
  [pattern(`(?:${ADDRESS_START}|${PATH_START})${IN_PATH}*?([\\w.-]+\\.m?js:\\d+:\\d+)`), (_, place) => `${place}`],
  [pattern(`${ADDRESS_START}${IN_PATH}*`), () => '«adresse»'],
  [pattern(`${PATH_START}${IN_PATH}*`), () => '«chemin»'],
  [pattern('[\\p{L}\\p{N}_.+-]+@[\\p{L}\\p{N}_-]+(?:\\.[\\p{L}\\p{N}_-]+)+'), () => '«e-mail»'],
  // Between quotation marks, in each of our languages.
  [
    pattern(`(«(?!adresse»|chemin»|e-mail»)\\s?|["“„])[^\\n]*?${EXTENSION}(\\s?»|["”“])`),
    (_, opening, extension, closing) => `${opening}fichier${DOT}${extension?.toLowerCase()}${closing}`,
  ],
  // Without them: all from the head of the line, or from the last field, up to the extension.
  [
    pattern(`^(\\S[^\\n]*?\\] |\\s*)((?:[^\\n]*? · )??)(?:(?! · )[^\\n])*${EXTENSION}([^\\n]*)`),
    (_, head, fields, extension, rest = '') =>
      `${head}${fields}«fichier»${DOT}${extension?.toLowerCase()}${rest.replace(LATER_NAME, ` · «fichier»${DOT}$1`)}`,
  ],
  [/\0/g, () => '.'],
];

const LATER_NAME = pattern(` · (?:(?! · ).)*${EXTENSION}`);

export const anonymize = (text = '') => STEPS.reduce((safe, [found, mask]) => safe.replace(found, mask), text);
