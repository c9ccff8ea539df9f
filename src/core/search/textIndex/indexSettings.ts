import { compact } from '../../../shared/compact';
import { isRecord, textOrNone } from '../../../shared/json';
import { t } from '../../i18n';
import { CONTENT_KEYS, FULL_CONTENT, type IndexContentFlags, LEGACY_CONTENT } from '../indexedKinds';
import { fromIndexPath, toIndexPath } from './indexPaths';

/** All that an index says besides its files. */
export interface IndexSettings {
  title?: string;
  description?: string;
  /** Words that are not looked for in this index. */
  stopWords?: readonly string[];
  /** Folders that are left out, with all that is in them. */
  excluded?: readonly string[];
  /** Without it, `LEGACY_CONTENT`. */
  content?: IndexContentFlags;
  /** With their subfolders. */
  folders: readonly string[];
  /** An ISO text; empty as long as no file has been read. */
  updated: string;
}

export const EMPTY_INDEX: IndexSettings = { folders: [], updated: '' };

export const newIndex = (title: string, description = ''): IndexSettings => ({
  title,
  description,
  stopWords: [],
  excluded: [],
  content: { ...FULL_CONTENT },
  folders: [],
  updated: '',
});

export const indexTitle = ({ title }: IndexSettings, otherwise = t('Index du poste')) => title?.trim() || otherwise;

export const contentOf = ({ content }: IndexSettings): IndexContentFlags => content ?? LEGACY_CONTENT;

const LONGEST_WORD = 128;

export function addStopWord(list: readonly string[], word: string): string[] {
  const added = word.trim().slice(0, LONGEST_WORD);
  return !added || list.includes(added) ? [...list] : [...list, added];
}

const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text): text is string => typeof text === 'string') : undefined;

/** Undefined when the members are not those of an index. */
export function readSettings(members: ReadonlyMap<string, unknown>, base: string): IndexSettings | undefined {
  const folders = texts(members.get('folders'));
  if (members.get('version') !== 1 || !folders) return undefined;
  const content = members.get('content');
  const full = (path: string) => fromIndexPath(path, base);
  return compact<IndexSettings>({
    title: textOrNone(members.get('title')),
    description: textOrNone(members.get('description')),
    stopWords: texts(members.get('stopWords')),
    excluded: texts(members.get('excluded'))?.map(full),
    content: isRecord(content)
      ? (Object.fromEntries(CONTENT_KEYS.map(key => [key, content[key] === true])) as IndexContentFlags)
      : undefined,
    folders: folders.map(full),
    updated: textOrNone(members.get('updated')) ?? '',
  });
}

/** As they are written, but for `updated`, which comes after the files. */
export function storedSettings({ updated: _, ...settings }: IndexSettings, base: string) {
  const stored = (path: string) => toIndexPath(path, base);
  return compact({
    version: 1,
    ...settings,
    excluded: settings.excluded?.map(stored),
    folders: settings.folders.map(stored),
  });
}

/**
 * What has been changed from one state to another, done to a third: two who change an index at the same time lose
 * nothing of each other.
 */
export function mergeSettings(present: IndexSettings, before: IndexSettings, after: IndexSettings): IndexSettings {
  const list = (key: 'stopWords' | 'excluded' | 'folders') => {
    const [old = [], wanted = [], found = []] = [before[key], after[key], present[key]];
    const added = wanted.filter(entry => !old.includes(entry) && !found.includes(entry));
    const kept = found.filter(entry => wanted.includes(entry) || !old.includes(entry));
    return present[key] || after[key] ? [...kept, ...added] : undefined;
  };
  const own = <Key extends 'title' | 'description' | 'content' | 'updated'>(key: Key) =>
    JSON.stringify(before[key]) === JSON.stringify(after[key]) ? present[key] : after[key];
  return compact<IndexSettings>({
    title: own('title'),
    description: own('description'),
    stopWords: list('stopWords'),
    excluded: list('excluded'),
    content: own('content'),
    folders: list('folders') ?? [],
    updated: own('updated') ?? '',
  } as IndexSettings);
}
