/*
 * Applies what was stored under `PENDING` to this window: guides, text style, tool and status
 * line. The entry is removed before it is checked, so even a refused one is read only once.
 */
import type { Guide } from '../../../core/viewer/viewAids';
import { isRecord, readFields } from '../../../shared/json';
import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { readStoredJson, removeStored } from '../../state/storage/storage';
import { chooseTool } from '../../state/tools';
import { textStyles } from '../../state/typing/textStyles';
import { MARGIN_GUIDES, placedGuides, viewAids } from '../../state/viewer/viewAids';
import type { AppWindow } from '../../window/appWindow';
import { PENDING } from './newDocument';

const PENDING_MS = 60_000;

const isGuide = (value: unknown): value is Omit<Guide, 'id'> =>
  isRecord(value) && (value.axis === 'h' || value.axis === 'v') && Number.isFinite(value.pos);

export function takeOverNewDocument(app: AppWindow) {
  const pending = readStoredJson(PENDING);
  removeStored(PENDING);
  // The negated comparison also refuses a missing or unreadable time: `Number(undefined)` is NaN,
  // and NaN <= 60,000 is false.
  if (!isRecord(pending) || !Array.isArray(pending.guides) || !(Date.now() - Number(pending.at) <= PENDING_MS)) return;
  // Filtering comes before numbering, so the ids follow the order of the valid guides without
  // gaps.
  app.set(placedGuides, {
    guides: pending.guides
      .filter(isGuide)
      .map(({ axis, pos }, index) => ({ id: MARGIN_GUIDES[index] ?? '', axis, pos })),
  });
  app.set(viewAids, { guides: true });
  const { next } = app.get(textStyles);
  app.set(textStyles, { next: { ...next, ...readFields(pending, { family: next.family, size: next.size }) } });
  if (pending.write === true) chooseTool(app, 'addText');
  setStatus(app, t('Nouveau document.'));
}
