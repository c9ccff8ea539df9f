// Colour profiles as ICC.1:2001-04 writes them (version 2), for which every program has a reader.
import { clamp } from '../../../shared/clamp';
import { joinBytes } from '../../../shared/joinBytes';
import { latin1Bytes } from '../../pdf/strings';

export type Triple = readonly [number, number, number];

/** The light under which profiles compare colours. */
export const D50: Triple = [0.9642, 1, 0.8249];

/** The most that 16 bits hold. */
export const MOST = 65535;

const numbers = (values: readonly number[], size: 1 | 2 | 4) => {
  const view = new DataView(new ArrayBuffer(size * values.length));
  const write = { 1: view.setUint8, 2: view.setUint16, 4: view.setInt32 }[size];
  values.forEach((value, index) => void write.call(view, size * index, value));
  return new Uint8Array(view.buffer);
};
const bytes = (...values: number[]) => numbers(values, 1);
const words = (values: readonly number[]) => numbers(values, 2);
const longs = (...values: number[]) => numbers(values, 4);
/** Numbers with a fraction. */
const fixed = (values: readonly number[]) => longs(...values.map(value => Math.round(value * 65536)));

const zeros = (count: number) => new Uint8Array(count);
const element = (type: string, ...parts: Uint8Array[]) => joinBytes([latin1Bytes(type), zeros(4), ...parts]);

/** Accented letters lose their accents: programs read these texts in different encodings. */
const ascii = (text: string) => latin1Bytes(`${text.normalize('NFD').replace(/[^ -~]/g, '')}\0`);

export const text = (value: string) => element('text', ascii(value));
export const xyz = (values: Triple) => element('XYZ ', fixed(values));
export const curve = (values: readonly number[]) => element('curv', longs(values.length), words(values));

/** With the places for two other scripts, which stay empty. */
export function textDescription(value: string): Uint8Array<ArrayBuffer> {
  const written = ascii(value);
  return element('desc', longs(written.length), written, zeros(4 + 4 + 2 + 1 + 67));
}

/**
 * A table of colours. `node` tells the outputs, up to 65535, for inputs from 0 to 1: those on a grid are asked for, and
 * readers find the others between them.
 */
export function lut16(
  inputs: number,
  outputs: number,
  grid: number,
  node: (...coordinates: number[]) => readonly number[],
): Uint8Array<ArrayBuffer> {
  const table = Array.from({ length: grid ** inputs }, (_, point) => {
    const coordinates = Array.from({ length: inputs }, (_, axis) => {
      const index = Math.floor(point / grid ** (inputs - 1 - axis)) % grid;
      return index / (grid - 1);
    });
    return node(...coordinates).map(value => clamp(Math.round(value), 0, MOST));
  });
  const straight = (channels: number) => words(Array.from({ length: channels }, () => [0, MOST]).flat());
  return element(
    'mft2',
    bytes(inputs, outputs, grid, 0),
    fixed([1, 0, 0, 0, 1, 0, 0, 0, 1]),
    words([2, 2]),
    straight(inputs),
    words(table.flat()),
    straight(outputs),
  );
}

/** An element that stands under several tags is written once. */
export function iccProfile(
  deviceClass: string,
  space: string,
  connection: string,
  tags: readonly (readonly [signature: string, element: Uint8Array])[],
): Uint8Array<ArrayBuffer> {
  const places = new Map<Uint8Array, number>();
  const elements: Uint8Array[] = [];
  let end = 132 + 12 * tags.length;
  for (const [, element] of tags) {
    if (places.has(element)) continue;
    places.set(element, end);
    const filler = zeros(-element.length & 3);
    elements.push(element, filler);
    end += element.length + filler.length;
  }
  return joinBytes([
    longs(end, 0, 0x02100000),
    latin1Bytes(deviceClass + space + connection),
    words([2026, 1, 1, 0, 0, 0]),
    latin1Bytes('acspMSFT'),
    zeros(24),
    fixed(D50),
    zeros(48),
    longs(tags.length),
    ...tags.flatMap(([signature, element]) => [
      latin1Bytes(signature),
      longs(places.get(element) ?? 0, element.length),
    ]),
    ...elements,
  ]);
}
