import { parseContent } from '../../content/parseContent';
import { hexValue, isRegular, isWhite } from '../../pdf/file/byteClasses';
import { Scanner } from '../../pdf/file/scanner';
import { findWord, latin1, standsAt } from '../../pdf/strings';
import { seemsFaulty } from './outsideStrings';

const [LF, CR, OPEN_STRING, LESS, GREATER, SLASH, POINT] = Array.from('\n\r(<>/.', character =>
  character.charCodeAt(0),
);

export type ObjectFlaw = 'object' | 'hexString' | 'stream' | 'real';

/** The largest real number of the oldest readers; whole numbers may be larger. */
const MAX_REAL = 32767;

const endsLine = (byte: number | undefined) => byte === LF || byte === CR;

/** Whether content has a string in hexadecimal that isn't written as it should be. */
export function hasBadHexString(content: Uint8Array): boolean {
  if (!seemsToHaveBadHexString(content)) return false;
  const found = new Set<ObjectFlaw>();
  for (const { op, start, end } of parseContent(content)) {
    if (op !== 'BI') new ObjectReader(content.subarray(start, end), () => undefined, found).readValues();
  }
  return found.has('hexString');
}

const seemsToHaveBadHexString = (content: Uint8Array) =>
  content.includes(LESS as number) &&
  seemsFaulty(content, '<', at => {
    if (content[at - 1] === LESS || content[at + 1] === LESS) return false;
    const end = content.indexOf(GREATER as number, at);
    return end < 0 || !isHexString(content, at + 1, end);
  });

/** Pairs of digits, and white space. */
function isHexString(data: Uint8Array, start: number, end: number): boolean {
  let digits = 0;
  for (let at = start; at < end; at++) {
    const byte = data[at] as number;
    if (hexValue(byte) >= 0) digits++;
    else if (!isWhite(byte)) return false;
  }
  return digits % 2 === 0;
}

/** How objects are written that stand in a file one by one, or in an object stream. */
export class ObjectReader extends Scanner {
  constructor(
    data: Uint8Array,
    /** The length of a stream that stands in another object. */
    private readonly lengthAt: (number: number, generation: number) => number | undefined,
    private readonly found: { add(flaw: ObjectFlaw): unknown },
  ) {
    super(data);
  }

  /** The object whose "12 0 obj" stands there. */
  readObject(offset: number) {
    const { data, found } = this;
    this.at = offset;
    this.nextByte();
    const followsLine = this.at === 0 || endsLine(data[this.at - 1]);
    const isSpaced = [this.passNumber(), this.passNumber()].every(Boolean);
    this.at += 'obj'.length;
    if (!followsLine || !isSpaced || !endsLine(data[this.at])) found.add('object');
    const length = this.readValues();
    if (standsAt(data, 'stream', this.at)) this.readStream(length);
    this.nextByte();
    const end = this.at + 'endobj'.length;
    const isSound = standsAt(data, 'endobj', this.at) && endsLine(data[this.at - 1]);
    if (!isSound || (end < data.length && !endsLine(data[end]))) found.add('object');
  }

  /** And what separates it from the next word: whether that is a single space. */
  private passNumber(): boolean {
    while (isRegular(this.peek())) this.at++;
    const isSpaced = isRegular(this.peek(1));
    this.nextByte();
    return isSpaced;
  }

  /** Up to the next keyword, or to the end. Gives the length that the outermost dictionary tells. */
  readValues(): number | undefined {
    let depth = 0;
    let length: number | undefined;
    for (let byte = this.nextByte(); byte >= 0; byte = this.nextByte()) {
      if (byte === SLASH) {
        const start = this.at++;
        while (isRegular(this.peek())) this.at++;
        if (depth === 1 && this.at - start === '/Length'.length && standsAt(this.data, '/Length', start)) {
          length = this.readLength();
        }
      } else if (byte === OPEN_STRING) this.literalString();
      else if (byte === LESS && this.peek(1) === LESS) {
        depth++;
        this.at += 2;
      } else if (byte === GREATER && this.peek(1) === GREATER) {
        depth--;
        this.at += 2;
      } else if (byte === LESS) this.readHexString();
      else if (!isRegular(byte)) this.at++;
      else if (this.isKeyword()) return length;
    }
    return length;
  }

  /** Passes all other words and numbers. */
  private isKeyword(): boolean {
    const { data, at: start } = this;
    while (isRegular(this.peek())) this.at++;
    // Most are short, and may be anything.
    if (this.at - start < 'stream'.length) return false;
    const isKeyword = standsAt(data, 'endobj', start) || standsAt(data, 'stream', start);
    if (isKeyword) this.at = start;
    else if (data.subarray(start, this.at).includes(POINT as number)) {
      const number = Number(latin1(data.subarray(start, this.at)));
      if (Math.abs(number) > MAX_REAL) this.found.add('real');
    }
    return isKeyword;
  }

  private readLength(): number | undefined {
    this.nextByte();
    const number = this.number();
    const end = this.at;
    this.nextByte();
    const generation = this.number();
    this.nextByte();
    if (generation >= 0 && standsAt(this.data, 'R', this.at)) return this.lengthAt(number, generation);
    this.at = end;
    return number;
  }

  private readHexString() {
    const start = this.at + 1;
    this.hexString();
    if (!isHexString(this.data, start, this.at - 1)) this.found.add('hexString');
  }

  /** The data of a stream begins in a new line, and ends before another one, as long as it is said to be. */
  private readStream(length = 0) {
    const { data, found } = this;
    const line = this.at + 'stream'.length;
    const start = data[line] === CR ? line + 2 : line + 1;
    const end = start + length;
    const keyword = data[end] === CR && data[end + 1] === LF ? end + 2 : end + 1;
    const isSound = data[start - 1] === LF && endsLine(data[end]) && standsAt(data, 'endstream', keyword);
    if (!isSound) found.add('stream');
    const word = isSound ? keyword : findWord(data, 'endstream', line);
    this.at = word < 0 ? data.length : word + 'endstream'.length;
  }
}
