import { library, type WindowsCall } from './library';

const lastErrorCode: () => number = library('kernel32.dll').func('uint32 __stdcall GetLastError()');
const format: WindowsCall = library('kernel32.dll').func(
  'uint32 __stdcall FormatMessageW(uint32 how, void *source, uint32 code, uint32 language, _Out_ void *text, uint32 length, void *values)',
);
const FROM_SYSTEM = 0x1000;
const WITHOUT_VALUES = 0x200;
const LONGEST = 1024;

/** A failure that Windows has a sentence for, in the language of the user's Windows. */
export class WindowsError extends Error {
  /** As a number without sign: of Windows (2) or of COM (0x80070002). */
  readonly code: number;

  /** `said` is the sentence of the program that has failed, where it has one. */
  constructor(code: number, said?: string) {
    const sentence = said || sentenceOf(code);
    const number = `0x${(code >>> 0).toString(16).padStart(8, '0')}`;
    super(sentence ? `${sentence} (${number})` : `Windows : ${number}`);
    this.code = code >>> 0;
  }
}

function sentenceOf(code: number) {
  const text = Buffer.alloc(2 * LONGEST);
  const length = format(FROM_SYSTEM | WITHOUT_VALUES, null, code >>> 0, 0, text, LONGEST, null);
  return text.toString('utf16le', 0, 2 * length).trim();
}

/** Why the call before has failed. Ask right after it. */
export const lastError = () => new WindowsError(lastErrorCode());
