import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { playedList, playedObject } from '../../../../../test/playedObject';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { encodePng } from '../../../../core/images/encodePng';
import { latin1Bytes } from '../../../../core/pdf/strings';
import { pixelsPerInch } from '../../../../core/pictures/pixelsPerInch';
import { BMP, JPEG, PNG } from './savePicture';
import { type ScanOrder, scanByDialog, scanFeeder, scanWithSettings } from './scan';

const ORDER: ScanOrder = {
  name: '',
  dpi: 300,
  intent: 2,
  width: 5827,
  height: 8268,
  source: 'flatbed',
  paper: 'a5',
  brightness: 0,
  contrast: 0,
};
const PICTURES: Record<string, Uint8Array> = {
  [JPEG.id]: latin1Bytes('\xff\xd8\xff\xe0\0\x10JFIF\0\x01\x01\x01\0\x60\0\x60\0\0\xff\xd9'),
  [PNG.id]: encodePng(new Uint8ClampedArray(4), 1, 1, { mode: 'bw', level: 1, filter: 'none', interlace: false }),
};

const range = (Value: number, SubTypeMin: number, SubTypeMax: number, SubTypeStep = 1) => ({
  Value,
  IsReadOnly: false,
  SubType: 1,
  SubTypeMin,
  SubTypeMax,
  SubTypeStep,
  SubTypeDefault: Value,
});
const list = (Value: number, ...values: number[]) => ({
  Value,
  IsReadOnly: false,
  SubType: 2,
  SubTypeValues: playedList(...values),
});
const flags = (Value: number) => ({ Value, IsReadOnly: false, SubType: 3 });
const properties = (byId: Record<string, object>) => ({
  Item(id: string) {
    if (!(id in byId)) throw new Error(`no property ${id}`);
    return byId[id];
  },
});

/** A scanner that gives these pictures, or fails with a code, one after the other. */
function play(transfers: (string | number)[], { can = 7, formats = [BMP] }: { can?: number; formats?: string[] } = {}) {
  const folder = temporaryFolder();
  const image = (id: string): object => ({
    FormatID: id.toLowerCase(),
    HorizontalResolution: 200,
    SaveFile: (path: string) => writeFileSync(path, PICTURES[id] ?? 'BM'),
  });
  const device = { 3078: flags(1), 3086: flags(can), 3088: flags(2), 3096: range(0, 0, 99), 3097: list(1, 0, 1) };
  const item = {
    6146: flags(0),
    6147: list(100, 100, 200, 400),
    6148: list(100, 100, 200, 400),
    6149: range(0, 0, 1700),
    6150: range(0, 0, 2800),
    6151: range(500, 1, 1700, 4),
    6152: range(500, 1, 2800),
    6154: range(0, -1000, 1000),
    6155: range(128, 0, 255),
  };
  const next = () => {
    const step = transfers.shift() ?? 0x80210003;
    if (typeof step === 'string') return image(step);
    throw Object.assign(new Error('?'), { code: step });
  };
  const scanned = { Properties: properties(item), Formats: playedList(...formats), Transfer: next };
  const info = (Type: number, Value: string) => ({
    Type,
    Properties: properties({ Name: { Value } }),
    Connect() {
      if (Value === 'Off') throw Object.assign(new Error('?'), { code: 0x80210005 });
      return { Properties: properties(device), Items: playedList(scanned) };
    },
  });
  let wanted = '';
  const programs: Record<string, Record<string, unknown>> = {
    'WIA.DeviceManager': { DeviceInfos: playedList(info(2, 'Webcam'), info(1, 'Off'), info(1, 'Epson')) },
    'WIA.CommonDialog': { ShowAcquireImage: () => (transfers.length ? next() : undefined) },
    'WIA.ImageProcess': {
      FilterInfos: { Item: () => ({ FilterID: 'convert' }) },
      Filters: {
        Add() {},
        Item: () => ({
          Properties: {
            Item: (name: string) => ({
              set Value(value: string) {
                if (name === 'FormatID') wanted = value;
              },
            }),
          },
        }),
      },
      Apply: () => image(wanted),
    },
  };
  const tell = vi.fn(async () => {});
  const pages = () =>
    readdirSync(folder).map(name => `${name} ${pixelsPerInch(new Uint8Array(readFileSync(join(folder, name))))}`);
  const create = (program: string) => playedObject(programs[program] ?? {});
  return { device, item, pages, tell, folder, scanning: { create, folder, tell } };
}

test('each setting becomes what the scanner takes, and each page a file that tells its size', async () => {
  const { device, item, pages, tell, scanning } = play([BMP, BMP, BMP]);
  const order: ScanOrder = { ...ORDER, dpi: 240, source: 'duplex', brightness: 50, contrast: -100 };
  expect(await scanWithSettings(order, scanning)).toEqual({ status: 'ok', simplex: false });
  const values = (all: object) => Object.values(all).map(({ Value }: { Value: number }) => Value);
  expect(values(device)).toEqual([1, 7, 5, 1, 1]);
  // An A5 sheet in the middle of 8.5 inches, as far as steps of four pixels reach.
  expect(values(item)).toEqual([2, 200, 200, 266, 0, 1165, 1654, 500, 0]);
  expect(pages()).toEqual(['page0001.jpg 200', 'page0002.jpg 200', 'page0003.jpg 200']);
  expect(tell).toHaveBeenCalledTimes(3);
});

test('black and white is kept without loss, and one page is taken from the glass', async () => {
  const { device, pages, scanning } = play([PNG.id, PNG.id], { formats: [BMP, PNG.id] });
  await scanWithSettings({ ...ORDER, name: 'Epson', intent: 4, dpi: 400, width: 0, height: 0, paper: 'bed' }, scanning);
  expect(device[3088].Value).toBe(2);
  expect(pages()).toEqual(['page0001.png 400']);
});

test('a scanner that is still busy is asked again; a jam leaves the pages before it', async () => {
  const { pages, scanning } = play([JPEG.id, 0x80210006, JPEG.id, 0x80210002]);
  await expect(scanFeeder('', scanning)).rejects.toThrow('Bourrage papier');
  expect(pages()).toEqual(['page0001.jpg 100', 'page0002.jpg 100']);
});

test('a feeder that its scanner refuses is empty, and the glass is not scanned without end', async () => {
  const { device, pages, scanning } = play([JPEG.id]);
  device[3088].IsReadOnly = true;
  expect(await scanFeeder('', scanning)).toEqual({ status: 'empty' });
  expect(pages()).toEqual([]);
});

test('a scanner that is off is not replaced by another', async () => {
  const { scanning } = play([JPEG.id]);
  await expect(scanWithSettings({ ...ORDER, name: 'Off' }, scanning)).rejects.toThrow('Le scanner ne répond pas');
});

test.each<[string, Partial<ScanOrder>, number, (string | number)[], object]>([
  ['an unknown scanner', { name: 'Canon' }, 7, [], { status: 'nodevice' }],
  ['no feeder', { source: 'feeder' }, 2, [], { status: 'nofeeder' }],
  ['an empty feeder', { source: 'feeder' }, 3, [], { status: 'empty' }],
  ['one side only', { source: 'duplex' }, 3, [BMP], { status: 'ok', simplex: true }],
])('%s', async (_name, order, can, transfers, answer) => {
  expect(await scanWithSettings({ ...ORDER, ...order }, play(transfers, { can }).scanning)).toMatchObject(answer);
});

test('the dialog of Windows gives a page, or nothing when it is closed', () => {
  const { folder, pages, scanning } = play([BMP]);
  const path = join(folder, 'page.jpg');
  expect(scanByDialog(scanning.create, path)).toEqual({ status: 'ok' });
  expect(pages()).toEqual(['page.jpg 200']);
  expect(scanByDialog(scanning.create, path)).toEqual({ status: 'cancel' });
});
