import { t } from '../../../core/i18n';
import type { DrawUnread } from './completePages';
import type { DrawnFile } from './sheetDrawer';
import { startDrawer } from './startDrawer';
import type { UnreadPages } from './unreadPages';

/** Enough for small print, and a long document still fits into memory. */
const ENCODING = { dpi: 200, type: 'image/jpeg', quality: 0.85 };

/** For the worker that lays out sheets, with which those that draw for it end. */
export function drawerOf({ files }: Pick<UnreadPages, 'files'>): DrawUnread {
  const started = new Map<number, Promise<ReturnType<typeof startDrawer>['call']>>();
  async function start(file: number) {
    const { call } = startDrawer(() => t('Rendu de page impossible'));
    const { bytes, ...facts } = files[file] as DrawnFile;
    await call('open', new Blob([bytes as Uint8Array<ArrayBuffer>]), facts);
    return call;
  }
  return async ({ file, pageIndex, look }, comments) => {
    const starting = started.get(file) ?? start(file);
    started.set(file, starting);
    const call = await starting;
    if (!(await call('has', pageIndex))) return undefined;
    const { blob } = await call('draw', pageIndex, { ...ENCODING, look: { ...look, fieldsOnly: !comments } });
    return new Uint8Array(await blob.arrayBuffer());
  };
}
