import { textsOfSame } from '../../../core/structure/textsOfSame';
import type { AppWindow } from '../../window/appWindow';

/** What the former tags say of pictures goes over to the new ones. */
export async function keepDescriptions(app: AppWindow) {
  const { figures: before } = await app.doc.listFigures();
  if (!before.some(({ alt }) => alt.trim())) return;
  const { figures: now } = await app.doc.listFigures(undefined, true);
  const texts = textsOfSame(before, now);
  app.doc.update(pages => pages.map((page, index) => ({ ...page, altTexts: texts.get(index) })));
}
