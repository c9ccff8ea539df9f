import type { DocumentToOpen, InterruptedDocument } from '../../../../bridge/documents';
import type { RecoveryEntry } from '../../../../bridge/recovery';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';

/** Waits for the user's word on its recovery copy. */
const waiting = defineSlice({ document: null as InterruptedDocument | null });

/** The copies that this tab offers by itself: its own after a failure, and in the first tab those of no other one. */
export async function copiesToOffer({ platform: { recovery, tabs } }: AppWindow): Promise<RecoveryEntry[]> {
  const isPrimary = await tabs.isPrimary();
  const copies = (await recovery?.list()) ?? [];
  return copies.filter(({ isOwn = isPrimary }) => isOwn);
}

/** What this tab had open when its page failed, as it is on disk. A copy that is on offer comes first. */
export async function interruptedDocument(app: AppWindow): Promise<DocumentToOpen[]> {
  const { platform } = app;
  const document = platform.stability.afterFailure && (await platform.interruptedDocument());
  if (!document) return [];
  const copies = await copiesToOffer(app).catch(() => []);
  if (!copies.some(({ location }) => location === document.location)) return [await read(app, document)];
  app.set(waiting, { document });
  return [];
}

/** The interrupted document once the user has answered, unless he has chosen the copy. */
export async function interruptedBesides(app: AppWindow, chosen: readonly RecoveryEntry[]): Promise<DocumentToOpen[]> {
  const { document } = app.get(waiting);
  app.set(waiting, { document: null });
  return document && !chosen.some(({ location }) => location === document.location) ? [await read(app, document)] : [];
}

const read = async (app: AppWindow, interrupted: InterruptedDocument) => [
  { ...(await app.platform.readFile(interrupted.location)), interrupted },
];
