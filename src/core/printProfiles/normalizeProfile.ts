import { isRecord } from '../../shared/json';
import { DEFAULT_PROFILE, type PrintProfile } from './printProfile';

/** A complete profile, whatever a file or a page gives for one. */
export function normalizeProfile(value: unknown): PrintProfile {
  return isRecord(value) ? { ...DEFAULT_PROFILE, ...value } : { ...DEFAULT_PROFILE };
}
