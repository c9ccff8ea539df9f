import { type Pause, readFile } from '../pdf/file/readFile';
import { asBytes, asDict, asList, bytesAt, dictAt, entriesOf, flagAt, nameAt, numberAt } from '../pdf/objects';
import type { PDFContext, PDFDict } from '../pdf/pdflib';
import { ALL_RIGHTS, type DocumentRights, rightsFromBits } from './permissions';
import type { Scope } from './security';

/** As crypt filters name them: "V2" is RC4. */
export type Method = 'None' | 'V2' | 'AESV2' | 'AESV3';

/** What is enciphered, and how (ISO 32000-2, 7.6.6). */
export interface Methods {
  strings: Method;
  streams: Method;
  attachments: Method;
  metadata: Method;
  /** The crypt filters, for streams that name their own; none before version 4. */
  filters?: Record<string, Method>;
  /** The name of the one for attachments. */
  attachmentFilter?: string;
}

export const FOR_PEOPLE = 'Adobe.PubSec';
export const isKnownFilter = (filter: string) => filter === 'Standard' || filter === FOR_PEOPLE;

/** What can be read of a file's encryption without a password. Plain data. */
export interface EncryptionInfo {
  /** The security handler: "Standard" for passwords, `FOR_PEOPLE` for certificates. */
  filter: string;
  /** Shown as it is: "AES 256 bits". */
  algorithm: string;
  revision: number;
  rights: DocumentRights;
  scope: Scope;
  methods: Methods;
  o: Uint8Array;
  u: Uint8Array;
  oe: Uint8Array;
  ue: Uint8Array;
  p: number;
  keyBytes: number;
  encryptMetadata: boolean;
  /** The first identifier of the file. */
  id0: Uint8Array;
}

/** Nothing for a file that is not encrypted. */
export const readEncryption = async (bytes: Uint8Array, pause?: Pause) =>
  encryptionInfoOf((await readFile(bytes, { pause })).context);

export const encryptionDictOf = (context: PDFContext) => asDict(context.lookup(context.trailerInfo.Encrypt));

export function encryptionInfoOf(context: PDFContext): EncryptionInfo | undefined {
  const dict = encryptionDictOf(context);
  const id0 = asBytes(asList(context.lookup(context.trailerInfo.ID))?.[0]) ?? new Uint8Array();
  return dict && describeEncryption(dict, id0);
}

export function describeEncryption(dict: PDFDict, id0: Uint8Array): EncryptionInfo {
  const bytes = (key: string) => bytesAt(dict, key) ?? new Uint8Array();
  const filter = nameAt(dict, 'Filter') ?? '';
  const revision = numberAt(dict, 'R') ?? 2;
  const p = (numberAt(dict, 'P') ?? -1) | 0;
  const methods = methodsOf(dict);
  const onlyAttachments = methods.streams === 'None' && methods.strings === 'None' && methods.attachments !== 'None';
  const method = onlyAttachments ? methods.attachments : methods.streams;
  const keyBytes = keyBytesOf(dict, nameAt(dict, onlyAttachments ? 'EFF' : 'StmF'));
  const encryptMetadata = flagAt(dict, 'EncryptMetadata') !== false;

  return {
    filter,
    algorithm:
      numberAt(dict, 'V') === 5 ? 'AES 256 bits' : method === 'AESV2' ? 'AES 128 bits' : `RC4 ${8 * keyBytes} bits`,
    revision,
    rights: filter === 'Standard' ? rightsFromBits(p, revision) : ALL_RIGHTS,
    scope: onlyAttachments ? 'attachments' : methods.metadata === methods.streams ? 'all' : 'allButMetadata',
    methods,
    o: bytes('O'),
    u: bytes('U'),
    oe: bytes('OE'),
    ue: bytes('UE'),
    p,
    keyBytes,
    encryptMetadata,
    id0,
  };
}

function keyBytesOf(dict: PDFDict, cryptFilter = ''): number {
  const version = numberAt(dict, 'V');
  if (version === 1 || (numberAt(dict, 'R') ?? 2) === 2) return 5;
  const ofFilter = version === 4 ? numberAt(dictAt(dictAt(dict, 'CF'), cryptFilter), 'Length') : undefined;
  const length = ofFilter ?? numberAt(dict, 'Length') ?? (version === 5 ? 256 : 128);
  // Some give it in bytes.
  return Math.floor(length < 40 ? length : length / 8);
}

function methodsOf(dict: PDFDict): Methods {
  if ((numberAt(dict, 'V') ?? 0) < 4) return { strings: 'V2', streams: 'V2', attachments: 'V2', metadata: 'V2' };

  const filters: Record<string, Method> = {};
  for (const [name, filter] of entriesOf(dictAt(dict, 'CF'))) {
    const method = nameAt(asDict(filter), 'CFM');
    if (method === 'V2' || method === 'AESV2' || method === 'AESV3') filters[name] = method;
  }
  const attachmentFilter = nameAt(dict, 'EFF') ?? nameAt(dict, 'StmF');
  const streams = methodNamed(filters, nameAt(dict, 'StmF'));
  return {
    strings: methodNamed(filters, nameAt(dict, 'StrF')),
    streams,
    attachments: methodNamed(filters, attachmentFilter),
    metadata: flagAt(dict, 'EncryptMetadata') === false ? 'None' : streams,
    filters,
    attachmentFilter,
  };
}

export const methodNamed = (filters: Methods['filters'] = {}, name = 'Identity'): Method =>
  (Object.hasOwn(filters, name) && filters[name]) || 'None';
