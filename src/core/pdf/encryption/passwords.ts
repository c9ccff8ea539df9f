import { latin1, latin1Bytes, sameBytes } from '../strings';
import { toPdfDocEncoding } from '../textString';
import type { EncryptionInfo } from './encryptionInfo';
import { isForPeople } from './isForPeople';
import { hashR6, NO_BYTES, r4KeyAndUser, r4Owner, wholeBlocks } from './keys';
import { keyFor } from './openedForPeople';

export interface Unlocked {
  /** What the file is enciphered with. */
  key: Uint8Array;
  isOwner: boolean;
  /** The form of the password that worked, as the rendering engine wants it. */
  forEngine: string;
}

/** Tries a password as both of a file's passwords. The empty one is a password like any other. */
export const unlockWith = (info: EncryptionInfo, password: string): Unlocked | undefined =>
  tryAs('owner', info, password) ?? tryAs('user', info, password);

export const isUserPassword = async (info: EncryptionInfo, password: string) => !!tryAs('user', info, password);
export const isOwnerPassword = async (info: EncryptionInfo, password: string) => !!tryAs('owner', info, password);

function tryAs(role: 'user' | 'owner', info: EncryptionInfo, password: string): Unlocked | undefined {
  const opened = keyFor(info, password);
  // Who has the key of a file with passwords has just made it: it is his.
  if (opened && (role === 'user' || !isForPeople(info)))
    return { key: opened.key, isOwner: role === 'owner', forEngine: password };
  if (opened || info.filter !== 'Standard') return undefined;
  for (const form of formsOf(password, info.revision)) {
    const key = (info.revision >= 5 ? keyFromR5 : keyBeforeR5)(role, info, form);
    const forEngine = info.revision >= 5 ? new TextDecoder().decode(form) : latin1(form);
    if (key) return { key, isOwner: role === 'owner', forEngine };
  }
  return undefined;
}

/** Programs disagree on the bytes of "²", "€" or "œ". */
function formsOf(password: string, revision: number): Uint8Array[] {
  const texts = [password, password.normalize('NFC'), password.normalize('NFKC')];
  const inUtf8 = texts.map(text => new TextEncoder().encode(text));
  const forms = revision >= 5 ? inUtf8 : [...texts.map(latin1Bytes), ...texts.map(toPdfDocEncoding), ...inUtf8];
  return [...new Map(forms.flatMap(form => (form ? [[latin1(form), form]] : []))).values()];
}

function keyFromR5(role: 'user' | 'owner', { revision, o, u, oe, ue }: EncryptionInfo, password: Uint8Array) {
  const [entry, wrapped, extra] = role === 'owner' ? [o, oe, u.subarray(0, 48)] : [u, ue, NO_BYTES];
  const hashWithSaltAt = (at: number) => hashR6(revision, password, entry.subarray(at, at + 8), extra);
  if (wrapped.length < 32 || !sameBytes(hashWithSaltAt(32), entry.subarray(0, 32))) return undefined;
  return wholeBlocks(hashWithSaltAt(40)).decrypt(wrapped.slice(0, 32));
}

function keyBeforeR5(role: 'user' | 'owner', info: EncryptionInfo, password: Uint8Array) {
  if (role === 'owner' && info.o.length < 32) return undefined;
  // The length of the key is often missing or wrong.
  for (const keyBytes of new Set([info.keyBytes, 16, 5])) {
    const user = role === 'owner' ? r4Owner(password, info.o.subarray(0, 32), info.revision, keyBytes) : password;
    const { key, u } = r4KeyAndUser(user, { ...info, keyBytes });
    if (sameBytes(u, info.u.subarray(0, u.length))) return key;
  }
  return undefined;
}
