// Restrictions that are lifted in one tab are lifted for the same file in all. Nothing is stored: the pages tell each
// other, and a page that starts asks the others.

import type { EncryptionInfo } from '../../../core/pdf/encryption/encryptionInfo';
import { toHex } from '../../../core/pdf/strings';
import { isRecord } from '../../../shared/json';

const passwords = new Map<string, string>();
const channel = new BroadcastChannel('quorvin-pdf.owner-passwords');

const keyOf = ({ id0, o }: EncryptionInfo) => `${toHex(id0)}:${toHex(o.subarray(0, 48))}`;

export const rememberedOwnerPassword = (encryption: EncryptionInfo) => passwords.get(keyOf(encryption));

export function rememberOwnerPassword(encryption: EncryptionInfo, password: string) {
  const key = keyOf(encryption);
  passwords.set(key, password);
  channel.postMessage({ type: 'set', key, password });
}

channel.onmessage = ({ data }) => {
  if (!isRecord(data)) return;
  if (data.type === 'set' && typeof data.key === 'string' && typeof data.password === 'string')
    passwords.set(data.key, data.password);
  if (data.type === 'ask') for (const [key, password] of passwords) channel.postMessage({ type: 'set', key, password });
};
channel.postMessage({ type: 'ask' });
