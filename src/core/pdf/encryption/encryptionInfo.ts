import type { Scope } from '../../protection/security';
import { type Pause, readFile } from '../file/readFile';
import { asBytes, asDict, asList, bytesAt, dictAt, entriesOf, flagAt, nameAt, numberAt, oneOrManyAt } from '../objects';
import type { PDFContext, PDFDict } from '../pdflib';
import { FOR_PEOPLE } from './isForPeople';
import { type DocumentRights, rightsForPeople, rightsFromBits } from './permissions';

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

/** What can be read of a file's encryption without a password. Plain data. */
export interface EncryptionInfo {
  /** The security handler: "Standard" for passwords, or `FOR_PEOPLE`. */
  filter: string;
  /** Otherwise nothing in the file can be read. */
  isKnown: boolean;
  /** Shown as it is: "AES 256 bits". */
  algorithm: string;
  revision: number;
  /** Of a file for people, those of whoever has opened it: without a key, those of most. */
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
  /** Of a file for people: what each of them opens with his certificate. */
  envelopes: Uint8Array[];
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
  const cryptFilter = dictAt(dictAt(dict, 'CF'), nameAt(dict, onlyAttachments ? 'EFF' : 'StmF') ?? '');
  const keyBytes = (filter === FOR_PEOPLE ? keyBytesForPeople : keyBytesOf)(dict, cryptFilter);

  return {
    filter,
    isKnown: hasKnownCiphers(dict, filter),
    algorithm:
      numberAt(dict, 'V') === 5 ? 'AES 256 bits' : method === 'AESV2' ? 'AES 128 bits' : `RC4 ${8 * keyBytes} bits`,
    revision,
    rights: filter === FOR_PEOPLE ? rightsForPeople(p) : rightsFromBits(p, revision),
    scope: onlyAttachments ? 'attachments' : methods.metadata === methods.streams ? 'all' : 'allButMetadata',
    methods,
    o: bytes('O'),
    u: bytes('U'),
    oe: bytes('OE'),
    ue: bytes('UE'),
    p,
    keyBytes,
    encryptMetadata: !leavesMetadata(dict),
    id0,
    envelopes: [cryptFilter, dict].map(envelopesIn).find(found => found.length) ?? [],
  };
}

const FILTERS_IN_USE = ['StmF', 'StrF', 'EFF'];

/** Each crypt filter for people may have a key of its own: we know files with one. */
function hasKnownCiphers(dict: PDFDict, filter: string): boolean {
  const names = new Set(FILTERS_IN_USE.map(key => nameAt(dict, key) ?? 'Identity').filter(name => name !== 'Identity'));
  const methods = Array.from(names, name => nameAt(dictAt(dictAt(dict, 'CF'), name), 'CFM') ?? 'None');
  const isHandled = filter === 'Standard' || (filter === FOR_PEOPLE && names.size < 2);
  return isHandled && methods.every(method => ['None', 'V2', 'AESV2', 'AESV3'].includes(method));
}

const envelopesIn = (dict: PDFDict | undefined) => oneOrManyAt(dict, 'Recipients').flatMap(item => asBytes(item) ?? []);

/** Files for people say it in their crypt filter. */
const leavesMetadata = (dict: PDFDict) =>
  [dict, ...FILTERS_IN_USE.map(key => dictAt(dictAt(dict, 'CF'), nameAt(dict, key) ?? ''))].some(
    holder => flagAt(holder, 'EncryptMetadata') === false,
  );

function keyBytesOf(dict: PDFDict, cryptFilter: PDFDict | undefined): number {
  const version = numberAt(dict, 'V');
  if (version === 1 || (numberAt(dict, 'R') ?? 2) === 2) return 5;
  const ofFilter = version === 4 ? numberAt(cryptFilter, 'Length') : undefined;
  return inBytes(ofFilter ?? numberAt(dict, 'Length') ?? (version === 5 ? 256 : 128));
}

/** The /Length of a filter is not to be relied on where its cipher has but one. */
function keyBytesForPeople(dict: PDFDict, cryptFilter: PDFDict | undefined): number {
  const version = numberAt(dict, 'V') ?? 0;
  if (version >= 5) return 32;
  if (version < 4) return version < 2 ? 5 : inBytes(numberAt(dict, 'Length') ?? 40);
  return nameAt(cryptFilter, 'CFM') === 'V2' ? inBytes(numberAt(cryptFilter, 'Length') ?? 128) : 16;
}

/** Some files give the length in bytes, and others in bits. Every password would fit a key without any. */
const inBytes = (length: number) => Math.max(Math.floor(length < 40 ? length : length / 8), 5);

function methodsOf(dict: PDFDict): Methods {
  if ((numberAt(dict, 'V') ?? 0) < 4) return { strings: 'V2', streams: 'V2', attachments: 'V2', metadata: 'V2' };

  const named = entriesOf(dictAt(dict, 'CF')).flatMap(([name, filter]) => {
    const method = nameAt(asDict(filter), 'CFM');
    return method === 'V2' || method === 'AESV2' || method === 'AESV3' ? [[name, method] as const] : [];
  });
  const filters: Record<string, Method> = Object.fromEntries(named);
  const attachmentFilter = nameAt(dict, 'EFF') ?? nameAt(dict, 'StmF');
  const streams = methodNamed(filters, nameAt(dict, 'StmF'));
  return {
    strings: methodNamed(filters, nameAt(dict, 'StrF')),
    streams,
    attachments: methodNamed(filters, attachmentFilter),
    metadata: leavesMetadata(dict) ? 'None' : streams,
    filters,
    attachmentFilter,
  };
}

export const methodNamed = (filters: Methods['filters'] = {}, name = 'Identity'): Method =>
  (Object.hasOwn(filters, name) && filters[name]) || 'None';
