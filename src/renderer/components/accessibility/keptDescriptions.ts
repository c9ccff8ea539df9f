import type { TaggedFigure } from '../../../core/structure/readStructure';
import { textsOfSame } from '../../../core/structure/textsOfSame';
import type { AppWindow } from '../../window/appWindow';

/** By page index: what the former tags say of pictures, for the new ones. */
export async function keptDescriptions(app: AppWindow): Promise<ReadonlyMap<number, readonly string[]> | undefined> {
  const { figures: before } = await app.doc.listFigures();
  if (!before.some(({ alt }) => alt.trim())) return undefined;
  const { figures: now } = await app.doc.listFigures(undefined, true);
  return textsOfSame(before, now);
}

/** What was `said` of pictures in the program's own tags, for those of the file, which the document has again. */
export async function returnDescriptions(app: AppWindow, said: readonly TaggedFigure[]) {
  const { figures } = await app.doc.listFigures();
  const texts = textsOfSame(said, figures);
  const isNew = ({ page, number, alt }: TaggedFigure) => (texts.get(page)?.[number] || alt) !== alt;
  if (!figures.some(isNew)) return;
  for (const { page, number, alt } of figures) {
    const known = texts.get(page) ?? [];
    while (known.length <= number) known.push('');
    known[number] ||= alt;
    texts.set(page, known);
  }
  app.doc.update(pages => pages.map((page, index) => ({ ...page, altTexts: texts.get(index) })));
}
