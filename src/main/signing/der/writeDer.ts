import { latin1Bytes } from '../../../core/pdf/strings';
import { joinBytes } from '../../../shared/joinBytes';

/** One item of these parts. */
export function der(tag: number, ...parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const content = joinBytes(parts);
  return joinBytes([Uint8Array.of(tag, ...lengthOctets(content.length)), content]);
}

function lengthOctets(length: number): number[] {
  if (length < 0x80) return [length];
  const octets: number[] = [];
  for (let rest = length; rest > 0; rest = Math.floor(rest / 256)) octets.unshift(rest % 256);
  return [0x80 | octets.length, ...octets];
}

export const sequence = (...parts: readonly Uint8Array[]) => der(0x30, ...parts);
/** The elements of a SET OF stand in the order of their bytes. */
export const setOf = (...parts: readonly Uint8Array[]) => der(0x31, ...parts.toSorted(Buffer.compare));
export const octetString = (bytes: Uint8Array) => der(0x04, bytes);
export const bitString = (bytes: Uint8Array) => der(0x03, Uint8Array.of(0), bytes);
export const nothing = () => der(0x05);
export const utf8String = (text: string) => der(0x0c, Buffer.from(text));
/** `[number]`, around what it holds. */
export const tagged = (number: number, ...parts: readonly Uint8Array[]) => der(0xa0 + number, ...parts);

/** A positive number from its bytes, in the shortest form. */
export function integer(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  let first = 0;
  while (first < bytes.length - 1 && bytes[first] === 0) first++;
  const digits = bytes.length ? bytes.subarray(first) : Uint8Array.of(0);
  return (digits[0] as number) & 0x80 ? der(0x02, Uint8Array.of(0), digits) : der(0x02, digits);
}

export function oid(text: string): Uint8Array<ArrayBuffer> {
  const [first = 0, second = 0, ...rest] = text.split('.').map(Number);
  return der(0x06, Uint8Array.from([first * 40 + second, ...rest].flatMap(base128)));
}

function base128(value: number): number[] {
  const digits = [value % 128];
  for (let rest = Math.floor(value / 128); rest > 0; rest = Math.floor(rest / 128)) digits.unshift((rest % 128) | 0x80);
  return digits;
}

/** With two digits for the year until 2049, as certificates and signatures want it. */
export function time(date: Date): Uint8Array<ArrayBuffer> {
  const text = `${date.toISOString().replace(/\.\d+|[-:T]/g, '')}`;
  return date.getUTCFullYear() < 2050 ? der(0x17, latin1Bytes(text.slice(2))) : der(0x18, latin1Bytes(text));
}
