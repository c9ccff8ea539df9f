import { isRecord, parseJson } from '../../../shared/json';
import { pageSetting } from '../storage/pageSetting';

export interface CollabPrefs {
  /** The common folder where others find this user, and which is proposed for new reviews. */
  folder: string;
  /** Others can see and invite this user there. */
  visible: boolean;
  /** In place of his author name. */
  nickname: string;
}

const DEFAULT_COLLAB_PREFS: CollabPrefs = { folder: '', visible: false, nickname: '' };
export const LONGEST_NICKNAME = 40;

const text = (value: unknown) => (typeof value === 'string' ? value : '');

const prefs = pageSetting('ostrel.collaboration', (stored): CollabPrefs => {
  const value = parseJson(stored);
  const { folder, visible, nickname } = isRecord(value) ? value : DEFAULT_COLLAB_PREFS;
  return { folder: text(folder), visible: visible === true, nickname: text(nickname).slice(0, LONGEST_NICKNAME) };
});

export const loadCollabPrefs = prefs.get;
export const saveCollabPrefs = (next: CollabPrefs) => prefs.set(next);
export const useCollabPrefs = prefs.useValue;
export const onCollabPrefs = prefs.onChange;
