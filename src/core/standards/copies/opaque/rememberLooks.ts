import { isOnScreen, placedLook } from '../../../content/annotationDrawings';
import { annotations } from '../../../pdf/annotations';
import { asDict, dictAt, dictOf, inheritedAt } from '../../../pdf/objects';
import { pagesAsFile } from '../../../pdf/pageAlone';
import type { PDFDocument, PDFPage } from '../../../pdf/pdflib';
import { isBlended, isVeil } from '../../inspection/veilUses';
import type { PictureTools } from '../pictureTools';
import { createVeilSearch } from './veilSearch';

/** So many pages are drawn from one file, and in memory together. */
const PAGES_AT_ONCE = 50;

/**
 * Keeps how the pages look on which something is transparent. The answer tells later which of them, from 1, have come to
 * look otherwise. Those that nobody can draw count too.
 */
export async function rememberLooks(doc: PDFDocument, { pictures }: PictureTools): Promise<() => Promise<number[]>> {
  const hasVeil = createVeilSearch(isVeil, ['XObject', 'Pattern', 'Font']);
  const isVeiled = (page: PDFPage) =>
    hasVeil(asDict(inheritedAt(page.node, 'Resources'))) ||
    annotations(page).some(({ dict }) => {
      const look = isOnScreen(dict) ? placedLook(page, dict) : undefined;
      const form = look && dictOf(dict.context.lookup(look.form));
      return look && (look.multiplies || isBlended(dict) || hasVeil(dictAt(form, 'Resources')));
    });
  const veiled = doc.getPages().flatMap((page, index) => (isVeiled(page) ? { page, number: index + 1 } : []));
  const groups = Array.from({ length: Math.ceil(veiled.length / PAGES_AT_ONCE) }, (_, rank) =>
    veiled.slice(rank * PAGES_AT_ONCE, (rank + 1) * PAGES_AT_ONCE),
  );
  const fileOf = (group: typeof veiled) =>
    pagesAsFile(
      doc,
      group.map(({ page }) => page),
    );
  const before = pictures?.differ && (await Promise.all(groups.map(fileOf)));

  return async () => {
    const changed: number[] = [];
    for (const [rank, group] of groups.entries()) {
      const file = before?.[rank];
      const differ = file && (await pictures?.differ?.(file, await fileOf(group), group.length).catch(() => undefined));
      changed.push(...group.flatMap(({ number }, at) => ((differ?.[at] ?? true) ? number : [])));
    }
    return changed;
  };
}
