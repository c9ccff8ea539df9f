import { isReviewId, parseSession, type ReviewSettings } from '../../../core/sharedReview/reviewFiles';
import { isRecord } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.relectures';
/** Of more, the ones read last stay. */
const MOST = 100;

const stored = () => {
  const value = readStoredJson(KEY);
  return isRecord(value) ? value : {};
};

/** The settings of a review as this workstation last read them: they also hold for a document that is opened offline. */
export const keptSettings = (id: string) => parseSession(JSON.stringify(stored()[id] ?? null));

export function keepSettings(id: string, settings: ReviewSettings) {
  if (!isReviewId(id)) return;
  const { [id]: _, ...others } = stored();
  writeStoredJson(KEY, Object.fromEntries([...Object.entries(others), [id, settings]].slice(-MOST)));
}
