// Which font stands in on the screen for one that a document names and does not carry.
import { withoutSubsetTag } from '../pdfFonts/fontNames';

export const GENERICS = ['serif', 'sans-serif', 'monospace'] as const;

export type ScreenFont =
  | { kind: 'system'; name: string }
  /** A font that the rendering engine brings. */
  | { kind: 'bundled'; name: string }
  | { kind: 'generic'; generic: (typeof GENERICS)[number] };

/** What the rendering engine has loaded for a font of a page. */
export interface EngineFont {
  name?: string;
  /** Neither the document nor the engine has its file. */
  missingFile?: boolean;
  /** Where it is replaced by name: a list of families and a list of sources, as in CSS. */
  systemFontInfo?: { css: string; src: string } | null;
  fallbackName?: string;
}

export type CssFontSource = { kind: 'local' | 'url'; name: string };

export const fontSources = (list: string): CssFontSource[] =>
  Array.from(list.matchAll(/(local|url)\(\s*["']?(.*?)["']?\s*\)(?=\s*(?:,|format|$))/g), ([, kind, name = '']) =>
    kind === 'local' ? { kind, name } : { kind: 'url', name: name.replace(/.*[/\\]/, '') },
  );

export const cssFamilies = (list: string) =>
  list
    .split(',')
    .map(family =>
      family
        .trim()
        .replace(/^(["'])(.*)\1$/, '$2')
        .trim(),
    )
    .filter(Boolean);

export const bundledFontName = (fileName: string) =>
  fileName
    .replace(/\.(pfb|ttf|otf)$/i, '')
    .replace(/[-_]+/g, ' ')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/\s*\bRegular$/i, '')
    .trim();

const genericOf = (family: string | undefined) => GENERICS.find(generic => generic === family);

/** Whether a name is that of a real family: neither a generic one, nor one that the engine has made up. */
const isRealFamily = (family: string) => !genericOf(family) && !/^g_d\d+_/.test(family);

export function screenFont(
  font: EngineFont,
  isInstalled: (family: string) => boolean,
  loadsLocally: (fullName: string) => boolean,
): ScreenFont {
  const info = font.systemFontInfo;
  if (!info && !font.missingFile)
    return { kind: 'bundled', name: /dingbat|wingding/i.test(font.name ?? '') ? 'Foxit Dingbats' : 'Foxit Symbol' };

  const families = cssFamilies(info?.css ?? '');
  const [first] = families;
  if (first && isRealFamily(first) && isInstalled(first)) return { kind: 'system', name: first };

  const source = fontSources(info?.src ?? '').find(({ kind, name }) => kind === 'url' || loadsLocally(name));
  if (source?.kind === 'local') return { kind: 'system', name: source.name };
  if (source) return { kind: 'bundled', name: bundledFontName(source.name) };
  return { kind: 'generic', generic: genericOf(info ? families.find(genericOf) : font.fallbackName) ?? 'sans-serif' };
}

/** What `screenFont` may ask about. */
export const probeNames = ({ systemFontInfo: info }: EngineFont) => ({
  families: cssFamilies(info?.css ?? '')
    .filter(isRealFamily)
    .slice(0, 1),
  locals: fontSources(info?.src ?? '').flatMap(({ kind, name }) => (kind === 'local' ? name : [])),
});

export const fontKey = (name: string) =>
  withoutSubsetTag(name)
    .replace(/[^a-z\d]/gi, '')
    .toLowerCase();

/** The engine spells names its own way. */
export function sameFont(listedName: string, engineName: string) {
  const [a, b] = [fontKey(listedName), fontKey(engineName)];
  return !!a && !!b && (a.startsWith(b) || b.startsWith(a));
}
