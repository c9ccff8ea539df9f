/*
 * Keeps the user's identity for stamps as one stored JSON record, written as given and checked
 * field by field when it is loaded.
 */
import { STAMP_MODELS } from '../../../core/comments/stampModels';
import type { Identity } from '../../../core/comments/stamps';
import { isRecord } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.identite';
const FIELDS = ['organization', 'department', 'address', 'email', 'phone', 'initials', 'initials2'] as const;
export type IdentityField = (typeof FIELDS)[number];

/** In letters. */
export const LONGEST_ENTRY = 200;

/** Who the user is, as stamps can say it. */
export function loadIdentity(): Identity {
  const stored = readStoredJson(KEY);
  const record = isRecord(stored) ? stored : {};
  // An absent or unknown id falls back to the first model, so the list must not be empty.
  const model = STAMP_MODELS.find(({ id }) => id === record.stampModel) ?? STAMP_MODELS[0];
  const fields = FIELDS.flatMap(field => {
    const value = record[field];
    // Blank entries are left out altogether; the trim only tests, so outer spaces stay, and 250
    // characters load as the first 200.
    return typeof value === 'string' && value.trim() ? [[field, value.slice(0, LONGEST_ENTRY)]] : [];
  });
  return { stampModel: model.id, ...Object.fromEntries(fields) };
}

export const saveIdentity = (identity: Identity) => writeStoredJson(KEY, identity);
