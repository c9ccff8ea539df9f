// The rendering engine knows passwords only. What it is given of a file for people opens with one, and is as encrypted.
import { joinBytes } from '../../../shared/joinBytes';
import { encryptionDictOf } from '../../pdf/encryption/encryptionInfo';
import { keyInPassword } from '../../pdf/encryption/keyAsPassword';
import { hashR6, NO_BYTES, randomBytes, wholeBlocks } from '../../pdf/encryption/keys';
import { ALL_PERMISSIONS } from '../../pdf/encryption/permissions';
import { readFile } from '../../pdf/file/readFile';
import { serialise } from '../../pdf/file/serialise';
import {
  asDict,
  dictAt,
  entriesOf,
  entryAt,
  nameAt,
  numberAt,
  objectAt,
  setEntries,
  setEntry,
} from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFContext } from '../../pdf/pdflib';
import { latin1Bytes, toHex } from '../../pdf/strings';
import { byteString } from '../../pdf/textString';
import { encryptDocument } from '../encryptDocument';

interface LockedInstead {
  /** One after the other, the parts are the file. */
  parts: Uint8Array[];
  password: string;
}

/**
 * The data of the file stay as they are: an update behind it brings another encryption dictionary, in which a password
 * wraps the same key. `pages` is an update that comes before (`gatherPages`). `password` is the file's (`keyAsPassword`).
 */
export async function lockInstead(file: Uint8Array, password: string, pages?: Uint8Array): Promise<LockedInstead> {
  const typed = toHex(randomBytes(16));
  const { context, tables, last } = await readFile(file);
  const dictionary = wrappedKey(context, keyInPassword(password)?.key ?? NO_BYTES, typed);
  const [latest] = tables.trailers;
  if (!last || !latest || !dictionary) {
    const doc = await openPdf(file, password);
    const security = { userPassword: typed, ownerPassword: '', permissions: ALL_PERMISSIONS };
    return { parts: [await encryptDocument(doc, security)], password: typed };
  }

  const trailer = context.obj({});
  for (const key of ['Size', 'Root', 'Info', 'ID']) setEntry(trailer, key, entryAt(latest, key));
  setEntries(trailer, { Prev: pages ? file.length + 1 : last.offset, Encrypt: dictionary });
  const before = pages ? [file, pages] : [file];
  const start = before.reduce((sum, { length }) => sum + length, 1) - last.header;
  const text = `\nxref\n0 0\ntrailer\n${serialise(trailer, String)}\nstartxref\n${start}\n%%EOF\n`;
  return { parts: [...before, latin1Bytes(text)], password: typed };
}

/** In the form of revision 5, which takes no time. Only AES-256 uses a key that no password has made. */
function wrappedKey(context: PDFContext, key: Uint8Array, password: string) {
  const before = encryptionDictOf(context);
  if (!before || numberAt(before, 'V') !== 5 || key.length !== 32) return undefined;
  const typed = latin1Bytes(password);
  const [checkSalt, keySalt] = [randomBytes(8), randomBytes(8)];
  const check = joinBytes([hashR6(5, typed, checkSalt, NO_BYTES), checkSalt, keySalt]);
  const wrapped = wholeBlocks(hashR6(5, typed, keySalt, NO_BYTES)).encrypt(key);
  const dictionary = context.obj({ Filter: 'Standard', V: 5, R: 5, Length: 256, P: -4 });
  const bytes = { U: check, UE: wrapped, O: randomBytes(48), OE: randomBytes(32), Perms: randomBytes(16) };
  for (const [name, value] of Object.entries(bytes)) setEntry(dictionary, name, byteString(value));
  const filters = entriesOf(dictAt(before, 'CF')).map(([name, filter]) => {
    return [name, { CFM: nameAt(asDict(filter), 'CFM') ?? 'None' }];
  });
  setEntry(dictionary, 'CF', Object.fromEntries(filters));
  for (const name of ['StmF', 'StrF', 'EFF', 'EncryptMetadata']) setEntry(dictionary, name, objectAt(before, name));
  return dictionary;
}
