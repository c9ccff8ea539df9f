import { unzipSync } from 'fflate';
import { extensionOf } from '../document/canOpenAttachment';
import { imageKind } from '../images/imageKind';
import { findWord, latin1 } from '../pdf/strings';
import { kindOfType } from './fileKinds';

/** The extensions that fit, the usual one first. */
type Types = readonly [usual: string, ...others: string[]];
type Signs = readonly (readonly [sign: RegExp, types: Types])[];

const HEAD = 1024;

const SIGNATURES: Signs = [
  [/^\s*%PDF-\d/, ['pdf']],
  [/^%!PS-Adobe-[\d.]+ EPSF/, ['eps', 'ps']],
  [/^%!PS/, ['ps', 'eps']],
  [/^\xc5\xd0\xd3\xc6/, ['eps']],
  [/^\{\\rtf/, ['rtf', 'doc']],
];

/** These may stand in any text: they only tell of a file whose name says nothing. */
const HINTS: Signs = [
  [/^(\xef\xbb\xbf)?\s*<(!doctype\s+html|html)\b/i, ['html']],
  [
    /^((received|return-path|delivered-to|message-id|mime-version|from|to|subject|date|x-[\w-]+): .*\r?\n([ \t].*\r?\n)*){2}/i,
    ['eml'],
  ],
];

/** By the files within. */
const ZIPPED: Signs = [
  [/^word\/document/m, ['docx', 'docm']],
  [/^xl\/workbook/m, ['xlsx', 'xlsm']],
  [/^ppt\/presentation/m, ['pptx', 'pptm']],
  [/\.fdseq$/im, ['xps', 'oxps']],
];

/** A ZIP file whose first entry, which is not packed, names an OpenDocument. */
const OPEN_DOCUMENT = /^PK.{28}mimetypeapplication\/vnd\.oasis\.opendocument\.(text|spreadsheet|presentation)/s;
const OPEN_TYPES = new Map<string | undefined, Types>([
  ['text', ['odt']],
  ['spreadsheet', ['ods']],
  ['presentation', ['odp']],
]);

/** The streams that the older formats have. */
const COMPOUND: readonly (readonly [stream: string, types: Types])[] = [
  ['__properties_version1.0', ['msg']],
  ['WordDocument', ['doc']],
  ['PowerPoint Document', ['ppt']],
  ['Workbook', ['xls']],
];

const typesBy = (signs: Signs, text: string) => signs.find(([sign]) => sign.test(text))?.[1];

function zippedTypes(bytes: Uint8Array, head: string) {
  const open = OPEN_TYPES.get(OPEN_DOCUMENT.exec(head)?.[1]);
  if (open) return open;
  const names: string[] = [];
  try {
    unzipSync(bytes, { filter: ({ name }) => names.push(name) < 0 });
  } catch {
    return undefined; // its converter says what is wrong
  }
  return typesBy(ZIPPED, names.join('\n'));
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
  const kind = kindOfType(named);
  const picture = imageKind(bytes);
  if (picture) return kind === 'image' ? named : picture;

  const head = latin1(bytes.subarray(0, HEAD));
  const isCompound = head.startsWith('\xd0\xcf\x11\xe0');
  // Looking through a long file takes its time.
  if (isCompound && ['doc', 'xls', 'ppt', 'msg'].includes(named)) return named;
  const byBytes = isCompound
    ? compoundTypes(bytes)
    : head.startsWith('PK\x03\x04')
      ? zippedTypes(bytes, head)
      : typesBy(SIGNATURES, head);
  const types = byBytes ?? (kind ? undefined : typesBy(HINTS, head));
  if (types && !types.includes(named)) return types[0];
  return kind ? named : '';
}

/** Undefined for what the program doesn't know: an office suite may. */
export const fileKind = (file: { name: string; bytes: Uint8Array }) => kindOfType(fileType(file));
