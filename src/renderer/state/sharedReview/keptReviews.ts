import { isReviewId, parseSession, type ReviewSettings } from '../../../core/sharedReview/reviewFiles';
import { isRecord } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.relectures';
/** Of more, the ones kept last stay. */
const MOST = 100;

/** What this workstation knows of a review. */
export interface KeptReview {
  /** As they were last read: they also hold for a document that is opened offline. */
  settings: ReviewSettings | null;
  /** Where its user has found the common folder; empty while he hasn't looked for it. */
  folder: string;
  /** He has begun the review, whatever he is called now. */
  isOwn: boolean;
  /** All under which he has said something. */
  names: readonly string[];
}

const stored = () => {
  const value = readStoredJson(KEY);
  return isRecord(value) ? value : {};
};

export function keptReview(id: string): KeptReview {
  const { [id]: value } = stored();
  const { folder, isOwn, names } = isRecord(value) ? value : {};
  return {
    settings: parseSession(JSON.stringify(value ?? null)),
    folder: typeof folder === 'string' ? folder : '',
    isOwn: isOwn === true,
    names: Array.isArray(names) ? names.filter(name => typeof name === 'string') : [],
  };
}

export function keepReview(id: string, changes: Partial<KeptReview>) {
  if (!isReviewId(id)) return;
  const { [id]: _, ...others } = stored();
  const { settings, ...own } = { ...keptReview(id), ...changes };
  writeStoredJson(KEY, Object.fromEntries([...Object.entries(others), [id, { ...settings, ...own }]].slice(-MOST)));
}
