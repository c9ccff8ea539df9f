import { isRecord } from '../../../shared/json';
import { shelf } from '../storage/shelf';
import { loadPasswordKeep, type PasswordKeep } from './signatureOptions';

/** A certificate file that the user has signed with. */
export interface IdentityFile {
  location: string;
  /** Of its certificate. */
  name: string;
}

const identities = shelf('ostrel.identites', (stored): IdentityFile | undefined => {
  const { location, name } = isRecord(stored) ? stored : {};
  return typeof location === 'string' && typeof name === 'string' ? { location, name } : undefined;
});

const keyOf = (location: string) => location.toLowerCase();
const without = (list: IdentityFile[], location: string) =>
  list.filter(identity => keyOf(identity.location) !== keyOf(location));

/** The last used one comes first. */
export const { load: loadIdentities, useEntries: useIdentities } = identities;

/** Puts it first. */
export function rememberIdentity(identity: IdentityFile) {
  try {
    identities.change(list => [identity, ...without(list, identity.location)]);
  } catch {
    // The file can be chosen again: that is no reason not to sign with it.
  }
}

/** The file stays on the disk. */
export function forgetIdentity(location: string) {
  disconnectIdentity(location);
  identities.change(list => without(list, location));
}

/** Passwords are kept only here, for as long as the page lives: they are written nowhere. */
const passwords = new Map<string, { password: string; until: number }>();

const MINUTE = 60_000;

export function keepPassword(location: string, password: string, keep: PasswordKeep, now = Date.now()) {
  if (keep === 'never') disconnectIdentity(location);
  else {
    const until = keep === 'session' ? Number.POSITIVE_INFINITY : now + Number(keep) * MINUTE;
    passwords.set(keyOf(location), { password, until });
  }
}

/** Who chooses to keep none any more means those of all files, in all tabs. */
export function recallPassword(location: string, now = Date.now()) {
  const kept = passwords.get(keyOf(location));
  if (kept && now <= kept.until && loadPasswordKeep() !== 'never') return kept.password;
  disconnectIdentity(location);
  return undefined;
}

/** Has the password of a certificate file asked for again. */
export const disconnectIdentity = (location: string) => void passwords.delete(keyOf(location));
