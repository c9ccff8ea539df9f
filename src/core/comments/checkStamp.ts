import { compact } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import { color, type Fields, flag, listOf, numberOr, shownText, text } from '../document/soundValues';
import type { CustomStamp } from './customStamp';
import { STAMP_MODELS } from './stampModels';

function picture({ format, base64, width, height }: Fields): CustomStamp['image'] {
  const size = { width: numberOr(width, 0), height: numberOr(height, 0) };
  if (!text(base64) || !(size.width > 0 && size.height > 0)) return undefined;
  return { format: format === 'jpg' ? 'jpg' : 'png', base64: text(base64), ...size };
}

function checkedStamp(value: unknown): CustomStamp | undefined {
  const fields = isRecord(value) ? value : {};
  const image = isRecord(fields.image) ? picture(fields.image) : null;
  if (!text(fields.id) || !shownText(fields.label) || image === undefined) return undefined;
  return compact({
    id: text(fields.id),
    label: text(fields.label),
    color: color(fields.color) ?? [0, 0, 0],
    dynamic: flag(fields.dynamic),
    model: STAMP_MODELS.find(({ id }) => id === fields.model)?.id,
    image: image ?? undefined,
    group: shownText(fields.group),
  });
}

/** The sound ones of a stored list, whatever it is. */
export const checkedStamps = (stored: unknown): CustomStamp[] => listOf(stored, checkedStamp);
