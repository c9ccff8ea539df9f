import { isRecord, readFields } from '../../../shared/json';
import { defineSlice, type Slice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';

export const INBOX_KEY = 'ostrel.boiteReception';

/** What a scanner leaves there. */
export const INBOX_EXTENSIONS = ['pdf', 'jpg', 'jpeg', 'png', 'tif', 'tiff', 'bmp'];

export interface InboxSettings {
  /** Where the scanner puts its files; empty when there is none. */
  folder: string;
  /** An opened file goes into the subfolder "Traités". */
  moveAfterOpen: boolean;
  /** An icon near the clock, and a notification for new scans. */
  notify: boolean;
}

const DEFAULTS: InboxSettings = { folder: '', moveAfterOpen: true, notify: false };

export const loadInbox = (): InboxSettings => readFields(readStoredJson(INBOX_KEY), DEFAULTS);

/** Other versions of the program may keep more in the same record. */
function saveInbox(settings: InboxSettings) {
  const stored = readStoredJson(INBOX_KEY);
  writeStoredJson(INBOX_KEY, { ...(isRecord(stored) && stored), ...settings });
}

export const inbox: Slice<InboxSettings> = { load: loadInbox, save: saveInbox };

export const inboxUi = defineSlice({
  open: false,
  /** This tab looks for new scans, for all. */
  isPrimary: false,
});
