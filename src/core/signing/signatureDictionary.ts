// The text of a signature dictionary (ISO 32000-1, 12.8.1). Its byte range and its content are filled in last, so each has
// its room from the start.
import { t } from '../i18n';
import { localPdfDate } from '../pdf/dates';
import type { PDFRef } from '../pdf/pdflib';
import { findWord, latin1Bytes, toHex } from '../pdf/strings';
import { textString } from '../pdf/textString';
import type { CertificationLevel, SignatureFormat } from './request';
import type { SignatureLock } from './signatureLock';

const BYTE_RANGE = '/ByteRange [0 0000000000 0000000000 0000000000]';

export interface DictionaryFacts {
  format: SignatureFormat;
  /** In bytes. */
  reserved: number;
  date: Date;
  name: string;
  reason: string;
  location: string;
  contact: string;
  certify?: CertificationLevel | undefined;
  lock?: SignatureLock | null;
  catalog: PDFRef;
}

export function signatureDictionary(facts: DictionaryFacts): string {
  const text = (value: string) => textString(value).toString();
  const references = referencesOf(facts);
  return [
    '<<',
    '/Type /Sig',
    '/Filter /Adobe.PPKLite',
    `/SubFilter /${facts.format === 'cades' ? 'ETSI.CAdES.detached' : 'adbe.pkcs7.detached'}`,
    BYTE_RANGE,
    `/Contents <${'0'.repeat(2 * facts.reserved)}>`,
    `/M (${localPdfDate(facts.date.toISOString())})`,
    `/Name ${text(facts.name)}`,
    `/Reason ${text(facts.reason)}`,
    `/Location ${text(facts.location)}`,
    `/ContactInfo ${text(facts.contact)}`,
    '/Prop_Build << /App << /Name /Ostrel#20PDF >> >>',
    ...(references.length ? [`/Reference [${references.join(' ')}]`] : []),
    '>>',
  ].join('\n');
}

function referencesOf({ certify, lock, catalog }: DictionaryFacts): string[] {
  const reference = (method: string, params: string, data = '') =>
    `<< /Type /SigRef /TransformMethod /${method}${data} /TransformParams << /Type /TransformParams ${params} /V /1.2 >> >>`;
  const names = lock?.fields.map(name => textString(name)).join(' ');
  return [
    ...(certify ? [reference('DocMDP', `/P ${certify}`)] : []),
    ...(lock
      ? [
          reference(
            'FieldMDP',
            `/Action /${lock.action}${lock.action === 'All' ? '' : ` /Fields [${names}]`}`,
            ` /Data ${catalog}`,
          ),
        ]
      : []),
  ];
}

/** A file with a signature that is still to be made. */
export interface PreparedSignature {
  /** The file as it was, but for one whose damage had to be mended first. */
  file: Uint8Array;
  /** What follows it. */
  update: Uint8Array<ArrayBuffer>;
  /** Between its brackets, from the beginning of `update`. */
  contents: { start: number; end: number };
}

const unexpected = () => new Error(t('Préparation de la signature inattendue.'));

/** Names the bytes that are to be signed. `at` is where the signature's object begins in the update. */
export function fillByteRange(file: Uint8Array, update: Uint8Array<ArrayBuffer>, at: number): PreparedSignature {
  const range = findWord(update, BYTE_RANGE, at);
  const open = findWord(update, '/Contents <', at) + '/Contents '.length;
  const close = update.indexOf(0x3e, open);
  if (at < 0 || range < 0 || open < at || close < 0) throw unexpected();
  const [start, end] = [file.length + open, file.length + close + 1];
  const filled = `/ByteRange [0 ${start} ${end} ${file.length + update.length - end}`;
  if (filled.length >= BYTE_RANGE.length) throw unexpected();
  update.set(latin1Bytes(`${filled.padEnd(BYTE_RANGE.length - 1)}]`), range);
  return { file, update, contents: { start: open + 1, end: close } };
}

/** What is signed, in pieces: all of the file but the signature itself with its brackets. */
export const signedPieces = ({ file, update, contents: { start, end } }: PreparedSignature) => [
  file,
  update.subarray(0, start - 1),
  update.subarray(end + 1),
];

/** Puts the signature in its place. */
export function fillContents({ update, contents: { start, end } }: PreparedSignature, cms: Uint8Array) {
  if (2 * cms.length > end - start) throw new Error(t('Signature trop volumineuse pour la place réservée.'));
  update.set(latin1Bytes(toHex(cms)), start);
}
