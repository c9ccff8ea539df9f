/*
 * Keeps a list of file references as stored JSON under one key.
 */
import { isRecord } from '../../../../shared/json';
import type { FileReference } from '../../../platform/batch';
import { readStoredJson, writeStoredJson } from '../../../state/storage/storage';

const KEY = 'quorvin-pdf.formCollectList';

/** The forms whose answers were last collected, in any tab. */
export function loadPrevious(): FileReference[] {
  const stored = readStoredJson(KEY);
  // Stored data that is no array gives an empty list. An entry without two strings is dropped, and
  // other properties of an entry are not carried over.
  return (Array.isArray(stored) ? stored : []).flatMap(entry => {
    const { name, location } = isRecord(entry) ? entry : {};
    return typeof name === 'string' && typeof location === 'string' ? [{ name, location }] : [];
  });
}

export const savePrevious = (files: readonly FileReference[]) => writeStoredJson(KEY, files);
