// The file that carries saved watermarks to another workstation.
import { isRecord, parseJson } from '../../shared/json';
import { t } from '../i18n';
import type { NamedTemplate } from './namedTemplate';
import { validWatermark } from './validWatermark';
import type { WatermarkSettings } from './watermark';

export type WatermarkTemplate = NamedTemplate<WatermarkSettings>;

const WATERMARKS_FORMAT = 'ostrel-pdf/filigranes';
/** Settings of the protection bring the watermarks that they use. */
const FORMATS: readonly unknown[] = [WATERMARKS_FORMAT, 'ostrel-pdf/parametres-protection'];

/** The templates of a received list that can be used. Of several with one name the last stays, at its place. */
export function validWatermarkTemplates(list: unknown): WatermarkTemplate[] {
  const found = new Map<string, WatermarkTemplate>();
  for (const item of Array.isArray(list) ? list : []) {
    const given = isRecord(item) ? item : {};
    const name = typeof given.name === 'string' ? given.name.replace(/\s+/g, ' ').trim().slice(0, 80) : '';
    const value = validWatermark(given.value);
    if (!name || !value) continue;
    found.delete(name);
    found.set(name, { name, value });
  }
  return [...found.values()];
}

export const watermarksFile = (watermarks: readonly WatermarkTemplate[], exportedAt = new Date()) =>
  JSON.stringify({ format: WATERMARKS_FORMAT, version: 1, exportedAt, watermarks }, null, 1);

/** Fails with the end of a sentence when the file is another. */
export function parseWatermarksFile(text: string): WatermarkTemplate[] {
  const file = parseJson(text);
  if (file === undefined) throw new Error(t('fichier illisible (JSON attendu)'));
  if (!isRecord(file) || !FORMATS.includes(file.format) || file.watermarks === undefined)
    throw new Error(t('ce fichier ne contient pas de filigranes d’Ostrel PDF'));
  return validWatermarkTemplates(file.watermarks);
}

/** A received one takes the place of that with its name; the others come last. */
export function mergeWatermarks(
  current: readonly WatermarkTemplate[],
  received: readonly WatermarkTemplate[],
): WatermarkTemplate[] {
  const merged = new Map([...current, ...received].map(template => [template.name, template]));
  return [...merged.values()];
}
