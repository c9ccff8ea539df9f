import { isRecord, textOrNone } from '../../../shared/json';
import { text } from '../../document/soundValues';
import type { ColorProfileChoice } from './colorProfileChoice';

/** Null for what is none. */
export function readColorProfile(stored: unknown): ColorProfileChoice | null {
  const { kind, name, base64 } = isRecord(stored) ? stored : {};
  if (kind === 'srgb' || kind === 'cmyk') return { kind };
  return kind === 'file' && textOrNone(base64) ? { kind, name: text(name), base64: text(base64) } : null;
}
