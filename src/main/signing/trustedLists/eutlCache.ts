import { isRecord, textOrNone } from '../../../shared/json';
import type { Edition } from './edition';
import type { EutlAuthority } from './listContents';
import type { TrustedLists } from './readTrustedLists';

/** What a file of the profile keeps of the European lists. */
export interface EutlCache extends TrustedLists {
  updatedAt: string | null;
  auto: boolean;
}

/** What is stored without its editions comes from a version that believed any list. */
export function readCache(stored: unknown): EutlCache {
  const { updatedAt, auto, authorities, countries, failed, editions } = isRecord(stored) ? stored : {};
  const isChecked = Array.isArray(editions);
  const listIn = <Item>(value: unknown, isItem: (item: unknown) => item is Item) =>
    isChecked && Array.isArray(value) ? value.filter(isItem) : [];
  return {
    updatedAt: (isChecked && textOrNone(updatedAt)) || null,
    auto: auto !== false,
    authorities: listIn(authorities, isAuthority),
    countries: listIn(countries, isText),
    failed: listIn(failed, isText),
    editions: listIn(editions, isEdition),
  };
}

const isText = (value: unknown): value is string => typeof value === 'string';
const isEdition = (value: unknown): value is Edition => isRecord(value) && isText(value.country);
const isAuthority = (value: unknown): value is EutlAuthority =>
  isRecord(value) && [value.der, value.service, value.provider, value.country].every(isText);
