// Where a font has no bold, some programs draw the text several times, a fraction of a point apart.
import { formatNumber } from '../../content/writeContent';
import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import type { FragmentStyle, ShadowCopy, TextFragment } from '../pageText';

const LOOK_BACK = 12;
/** Shares of the font size: how far a copy may lie from its master, and each of its glyphs from where it is expected. */
const MAX_OFFSET = 0.15;
const MAX_STRAY = 0.05;

/** The fragments that are no copies. Each copy goes into the `shadows` of its master, whose style then tells of it. */
export function foldShadows(fragments: readonly TextFragment[]): TextFragment[] {
  const kept: TextFragment[] = [];
  for (const fragment of fragments) (shadowMaster(kept, fragment)?.shadows ?? kept).push(fragment);

  const styles = new Map<FragmentStyle, Map<string, FragmentStyle>>();
  for (const master of kept) {
    if (master.shadows.length === 0) continue;
    const shadows = master.shadows.map(
      (copy): ShadowCopy => ({ offset: offsetOf(master, copy), fill: copy.style.fill.ops, tr: copy.style.tr }),
    );
    const signature = shadows.map(({ offset, fill, tr }) => [...offset.map(formatNumber), fill, tr]).join('|');
    const variants = styles.get(master.style) ?? new Map<string, FragmentStyle>();
    styles.set(master.style, variants);
    master.style = variants.get(signature) ?? { ...master.style, shadows };
    variants.set(signature, master.style);
  }
  return kept;
}

/** The newest of the last kept fragments that this one copies. */
function shadowMaster(kept: readonly TextFragment[], fragment: TextFragment): TextFragment | null {
  for (let index = kept.length - 1; index >= Math.max(0, kept.length - LOOK_BACK); index--) {
    const master = kept[index] as TextFragment;
    if (master.glyphs.length === fragment.glyphs.length && isCopy(master, fragment)) return master;
  }
  return null;
}

const offsetOf = (master: TextFragment, copy: TextFragment): Point =>
  vectorBetween(master.glyphs[0].place, copy.glyphs[0].place);

function isCopy(master: TextFragment, copy: TextFragment) {
  const { u, n, fs, font } = copy.style;
  const offset = offsetOf(master, copy);
  const along = Math.abs(dot(offset, u));
  if (along > MAX_OFFSET * fs || Math.abs(dot(offset, n)) > MAX_OFFSET * fs) return false;
  if (font.baseFont !== master.style.font.baseFont || !sameDirection(copy.style, master.style)) return false;
  if (Math.abs(fs - master.style.fs) > 0.02 * fs) return false;
  // In narrow type the second letter of "ll" is that near too, but stands beside the first and not on it.
  const { width } = copy.glyphs[0];
  if (copy.glyphs.length === 1 && width > 0 && along > 0.8 * width) return false;

  return master.glyphs.every((glyph, index) => {
    const other = copy.glyphs[index];
    if (!other || (font === master.style.font ? glyph.code !== other.code : glyph.text !== other.text)) return false;
    return Math.hypot(...vectorBetween(offset, vectorBetween(glyph.place, other.place))) < MAX_STRAY * fs;
  });
}
