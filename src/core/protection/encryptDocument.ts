import { joinBytes } from '../../shared/joinBytes';
import { allDicts } from '../pdf/cleanup';
import { encipherWith } from '../pdf/encryption/ciphers';
import { describeEncryption } from '../pdf/encryption/encryptionInfo';
import {
  hashR6,
  type KeyFacts,
  littleEndian,
  NO_BYTES,
  padded,
  r4KeyAndUser,
  r4Owner,
  randomBytes,
  wholeBlocks,
} from '../pdf/encryption/keys';
import { keyMissing } from '../pdf/encryption/openedForPeople';
import { passwordBytes, usedAlgorithm } from '../pdf/encryption/passwordBytes';
import { unlockWith } from '../pdf/encryption/passwords';
import { permissionBits } from '../pdf/encryption/permissions';
import { ObjectParser } from '../pdf/file/objectParser';
import { asStream, dictAt, ensureDict, entriesOf, nameAt, numberAt, setEntries, setEntry } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFContext, PDFDict, PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { latin1Bytes } from '../pdf/strings';
import { byteString } from '../pdf/textString';
import { type Algorithm, type DocumentSecurity, type KeptEncryption, keptInForce } from './security';

const PROFILES = {
  'AES-256': { V: 5, R: 6, keyBytes: 32 },
  'AES-128': { V: 4, R: 4, keyBytes: 16 },
  'RC4-128': { V: 2, R: 3, keyBytes: 16 },
  'RC4-40': { V: 1, R: 2, keyBytes: 5 },
} as const satisfies Record<Algorithm, unknown>;

/** The first versions of PDF with each /V. */
const VERSIONS: ReadonlyMap<number | undefined, string> = new Map([
  [1, '1.1'],
  [2, '1.4'],
  [4, '1.6'],
  [5, '1.7'],
]);

interface Encryption {
  dictionary: PDFDict;
  id: Uint8Array;
  key: Uint8Array;
}

interface EncryptOptions {
  version?: string;
  /** The passwords of the opened files: one of them gives the key of a kept protection that has none. */
  passwords?: Iterable<string>;
}

/**
 * Writes a finished document encrypted; `saveProtected` also writes one without a protection. The library's own `encrypt`
 * leaves strings readable.
 */
export async function encryptDocument(
  doc: PDFDocument,
  security: DocumentSecurity,
  { version, passwords = [] }: EncryptOptions = {},
) {
  const kept = keptInForce(security);
  const header = version ?? doc.context.header.getVersionString();
  const { dictionary, id, key } = kept
    ? reviveKept(kept, doc.context, passwords)
    : newEncryption(doc.context, security);
  nameVersion(doc, dictionary, header);
  const { methods } = describeEncryption(dictionary, id);
  if (methods.attachments !== methods.streams) markAttachments(doc);
  const isNew = !kept || kept.isNew;
  if (isNew && methods.metadata === 'None' && methods.streams !== 'None') await tellOpenly(doc);

  const allowsObjectStreams = methods.filters !== undefined && methods.strings === methods.streams;
  const sealer = {
    dictionary,
    id: byteString(id),
    allowsObjectStreams,
    seal: encipherWith(methods, key, doc.context),
  };
  return savePdf(doc, { version, sealer });
}

/** For a file that is not encrypted yet. Its metadata stay as they are. */
export const encryptPdf = async (bytes: Uint8Array, security: DocumentSecurity) =>
  encryptDocument(await openPdf(bytes), security);

/** Title, author and keywords are to stay readable, but the document information is encrypted whatever one chooses. */
async function tellOpenly(doc: PDFDocument) {
  const { declareStandards } = await import('../metadata/declareStandards');
  declareStandards(doc, {});
}

function reviveKept(kept: KeptEncryption, context: PDFContext, passwords: Iterable<string>): Encryption {
  const dictionary = new ObjectParser(latin1Bytes(kept.dictionary), context).value() as PDFDict;
  const info = describeEncryption(dictionary, kept.id);
  let { key } = kept;
  for (const password of passwords) key ??= unlockWith(info, password)?.key;
  if (!key) throw keyMissing(info);
  return { dictionary, id: kept.id, key };
}

/** An embedded file need not name its type, and would then stay readable. */
function markAttachments(doc: PDFDocument) {
  for (const dict of allDicts(doc)) {
    for (const [, file] of entriesOf(dictAt(dict, 'EF'))) {
      const stream = asStream(file);
      if (stream) setEntry(stream.dict, 'Type', 'EmbeddedFile');
    }
  }
}

function newEncryption(context: PDFContext, security: DocumentSecurity): Encryption {
  const { userPassword, ownerPassword, scope } = security;
  const algorithm = usedAlgorithm(security);
  const { V, R, keyBytes } = PROFILES[algorithm];
  const user = passwordBytes(userPassword, algorithm);
  const owner = ownerPassword ? passwordBytes(ownerPassword, algorithm) : user;
  const p = permissionBits(security.permissions);
  const encryptMetadata = scope !== 'allButMetadata';
  const id = randomBytes(16);

  const { key, entries } =
    R === 6
      ? entriesOfR6(user, owner, p, encryptMetadata)
      : entriesBeforeR5(user, owner, { revision: R, keyBytes, p, id0: id, encryptMetadata });
  const dictionary = context.obj({ Filter: 'Standard', V, R, Length: 8 * keyBytes, P: p });
  for (const [name, bytes] of Object.entries(entries)) setEntry(dictionary, name, byteString(bytes));
  if (V >= 4) {
    const onlyAttachments = scope === 'attachments';
    const AuthEvent = onlyAttachments ? 'EFOpen' : 'DocOpen';
    setEntries(dictionary, {
      CF: { StdCF: { Type: 'CryptFilter', CFM: V === 5 ? 'AESV3' : 'AESV2', Length: keyBytes, AuthEvent } },
      StmF: onlyAttachments ? 'Identity' : 'StdCF',
      StrF: onlyAttachments ? 'Identity' : 'StdCF',
      EFF: onlyAttachments ? 'StdCF' : undefined,
      EncryptMetadata: encryptMetadata ? undefined : false,
    });
  }
  return { dictionary, id, key };
}

/** The header is the user's choice; the catalogue may name the later version that the encryption needs. */
function nameVersion({ catalog }: PDFDocument, encryption: PDFDict, header: string) {
  const version = VERSIONS.get(numberAt(encryption, 'V')) ?? '';
  if (version > header && version > (nameAt(catalog, 'Version') ?? '')) setEntry(catalog, 'Version', version);
  if (version < '1.7' || header >= '2.0') return;
  const extensions = ensureDict(catalog, 'Extensions');
  const level = numberAt(dictAt(extensions, 'ADBE'), 'ExtensionLevel') ?? 0;
  const needed = numberAt(encryption, 'R') === 5 ? 3 : 8;
  if (level < needed) setEntry(extensions, 'ADBE', { BaseVersion: '1.7', ExtensionLevel: needed });
}

/** Algorithms 8 to 10 of ISO 32000-2. */
function entriesOfR6(user: Uint8Array, owner: Uint8Array, p: number, encryptMetadata: boolean) {
  const key = randomBytes(32);
  const wrapKey = (password: Uint8Array, extra: Uint8Array) => {
    const [checkSalt, keySalt] = [randomBytes(8), randomBytes(8)];
    const check = joinBytes([hashR6(6, password, checkSalt, extra), checkSalt, keySalt]);
    return [check, wholeBlocks(hashR6(6, password, keySalt, extra)).encrypt(key)] as const;
  };
  const [U, UE] = wrapKey(user, NO_BYTES);
  const [O, OE] = wrapKey(owner, U);
  const rights = [littleEndian(p), littleEndian(-1), latin1Bytes(encryptMetadata ? 'Tadb' : 'Fadb'), randomBytes(4)];
  return { key, entries: { U, UE, O, OE, Perms: wholeBlocks(key).encrypt(joinBytes(rights)) } };
}

function entriesBeforeR5(user: Uint8Array, owner: Uint8Array, facts: Omit<KeyFacts, 'o'>) {
  const o = r4Owner(owner, padded(user), facts.revision, facts.keyBytes);
  const { key, u } = r4KeyAndUser(user, { ...facts, o });
  return { key, entries: { O: o, U: joinBytes([u, new Uint8Array(32 - u.length)]) } };
}
