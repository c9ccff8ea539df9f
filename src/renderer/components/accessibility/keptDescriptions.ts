import { textsOfSame } from '../../../core/structure/textsOfSame';
import type { AppWindow } from '../../window/appWindow';

/** By page index: what the former tags say of pictures, for the new ones. */
export async function keptDescriptions(app: AppWindow): Promise<ReadonlyMap<number, readonly string[]> | undefined> {
  const { figures: before } = await app.doc.listFigures();
  if (!before.some(({ alt }) => alt.trim())) return undefined;
  const { figures: now } = await app.doc.listFigures(undefined, true);
  return textsOfSame(before, now);
}
