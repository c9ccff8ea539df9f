import { unzipSync } from 'fflate';
import { extensionOf } from '../attachments/canOpenAttachment';
import { findWord, latin1 } from '../pdf/strings';
import { kindOfType } from './fileKinds';

/** The extensions that fit, the usual one first. */
type Types = readonly [usual: string, ...others: string[]];

const HEAD = 1024;

const SIGNATURES: readonly (readonly [RegExp, Types])[] = [
  [/^\s*%PDF-\d/, ['pdf']],
  [/^\x89PNG\r\n/, ['png']],
  [/^\xff\xd8\xff/, ['jpg', 'jpeg']],
  [/^GIF8/, ['gif']],
  [/^RIFF.{4}WEBP/s, ['webp']],
  [/^(II[*+]\0|MM\0[*+])/, ['tif', 'tiff']],
  [/^BM.{12}[\f(48@l|]\0\0\0/s, ['bmp']],
  [/^\0\0\0\fjP {2}\r\n/, ['jp2', 'jpx', 'jpf']],
  [/^\xff\x4f\xff\x51/, ['j2k', 'j2c']],
  [/^8BPS\0/, ['psd']],
  [/^%!PS-Adobe-[\d.]+ EPSF/, ['eps', 'ps']],
  [/^%!PS/, ['ps', 'eps']],
  [/^\xc5\xd0\xd3\xc6/, ['eps']],
  [/^\{\\rtf/, ['rtf', 'doc']],
];

/** Text that may as well be meant as it stands: these only tell of a file whose name says nothing. */
const HINTS: typeof SIGNATURES = [
  [/^(\xef\xbb\xbf)?\s*<(!doctype\s+html|html)\b/i, ['html']],
  [
    /^((received|return-path|delivered-to|message-id|mime-version|from|to|subject|date): .*\r?\n([ \t].*\r?\n)*){3}/i,
    ['eml'],
  ],
];

const ZIPPED: typeof SIGNATURES = [
  [/^word\/document/m, ['docx', 'docm']],
  [/^xl\/workbook/m, ['xlsx', 'xlsm']],
  [/^ppt\/presentation/m, ['pptx', 'pptm']],
  [/\.fdseq$/im, ['xps', 'oxps']],
];

const OPEN_DOCUMENT = /^PK.{28}mimetypeapplication\/vnd\.oasis\.opendocument\.(text|spreadsheet|presentation)/s;
const OPEN_TYPES = new Map<string | undefined, Types>([
  ['text', ['odt']],
  ['spreadsheet', ['ods']],
  ['presentation', ['odp']],
]);

/** The streams that each of the older formats has. */
const COMPOUND: readonly (readonly [stream: string, types: Types])[] = [
  ['__properties_version1.0', ['msg']],
  ['WordDocument', ['doc']],
  ['PowerPoint Document', ['ppt']],
  ['Workbook', ['xls']],
];

const found = (text: string, among: typeof SIGNATURES) => among.find(([sign]) => sign.test(text))?.[1];

function zippedTypes(bytes: Uint8Array, head: string) {
  const open = OPEN_TYPES.get(OPEN_DOCUMENT.exec(head)?.[1]);
  if (open) return open;
  const names: string[] = [];
  try {
    unzipSync(bytes, { filter: ({ name }) => names.push(name) < 0 });
  } catch {
    return undefined; // its converter says what is wrong
  }
  return found(names.join('\n'), ZIPPED);
}

/** Names of streams stand there in UTF-16. */
const compoundTypes = (bytes: Uint8Array) =>
  COMPOUND.find(([stream]) => findWord(bytes, [...stream].join('\0')) >= 0)?.[1];

/**
 * The extension that a file should have, in lower case: that of its name, unless its bytes are plainly of another kind.
 * Empty when neither tells.
 */
export function fileType({ name, bytes }: { name: string; bytes: Uint8Array }): string {
  const named = extensionOf(name);
  const isKnown = !!kindOfType(named);
  const head = latin1(bytes.subarray(0, HEAD));
  const isZip = head.startsWith('PK\x03\x04');
  const isCompound = head.startsWith('\xd0\xcf\x11\xe0');
  // Looking through a long file takes its time.
  if (isCompound && ['doc', 'xls', 'ppt', 'msg'].includes(named)) return named;
  const byBytes = isZip ? zippedTypes(bytes, head) : isCompound ? compoundTypes(bytes) : found(head, SIGNATURES);
  const types = byBytes ?? (isKnown ? undefined : found(head, HINTS));
  if (types && !types.includes(named)) return types[0];
  return isKnown ? named : '';
}

/** Undefined for what the program doesn't know: an office suite may. */
export const fileKind = (file: { name: string; bytes: Uint8Array }) => kindOfType(fileType(file));
