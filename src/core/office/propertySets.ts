// The properties of documents of before 2007, as the OLE property set format lays them out.
import { readCfb } from '../compoundFiles/readCfb';
import { decoderFor } from '../document/codePages';
import { t } from '../i18n';
import { toHex } from '../pdf/strings';
import type { PutProperty } from './officeProperties';

const STREAM = '\x05DocumentSummaryInformation';
const SHORTEST = 48;
const SECTIONS = 4;
const MOST = 500;
const UTF16 = 1200;
/** The ids of the two kinds of sections, as their bytes stand in the file. */
const SUMMARY = '02d5cdd59c2e1b10939708002b2cf9ae';
const OWN = '05d5cdd59c2e1b10939708002b2cf9ae';
const CODE_PAGE = 1;
/** From 1601 to 1970, in ms. */
const EPOCH = 11_644_473_600_000;

/** Puts what comes before the first damage. */
export function readPropertySets(file: Uint8Array, put: PutProperty) {
  try {
    const streams = readCfb(file);
    const stream = streams.get(STREAM) ?? [...streams].find(([path]) => path.endsWith(`/${STREAM}`))?.[1];
    if (stream && stream.length >= SHORTEST) readSections(stream, put);
  } catch {
    // Damaged from here on.
  }
}

function readSections(stream: Uint8Array, put: PutProperty) {
  const view = new DataView(stream.buffer, stream.byteOffset, stream.length);
  const count = Math.min(view.getUint32(24, true), SECTIONS);
  for (let section = 0; section < count; section++) {
    const start = view.getUint32(44 + 20 * section, true);
    if (start + 8 > stream.length) continue;
    const format = toHex(stream.subarray(28 + 20 * section, 44 + 20 * section));
    if (format !== SUMMARY && format !== OWN) continue;
    const { names, values } = readSection(view, start);
    if (format === OWN) for (const [id, value] of values) put(names.get(id) ?? '', value);
    else {
      put('Category', values.get(2) ?? '');
      put('Company', values.get(15) ?? '');
      put('Manager', values.get(14) ?? '');
    }
  }
}

function readSection(view: DataView, start: number) {
  const count = Math.min(view.getUint32(start + 4, true), MOST);
  const places: [id: number, at: number][] = [];
  for (let at = start + 8; places.length < count; at += 8)
    places.push([view.getUint32(at, true), start + view.getUint32(at + 4, true)]);
  const codeAt = places.find(([id]) => id === CODE_PAGE)?.[1];
  const read = createReader(view, codeAt === undefined ? 1252 : view.getUint16(codeAt + 4, true));

  let names = new Map<number, string>();
  const values = new Map<number, string>();
  for (const [id, at] of places) {
    if (id === CODE_PAGE || at + 4 > view.byteLength) continue;
    if (id === 0) names = read.names(at);
    else values.set(id, read.value(at));
  }
  return { names, values };
}

function createReader(view: DataView, codePage: number) {
  const decode = (page: number, at: number, length: number) => {
    if (at + length > view.byteLength) throw new RangeError('beyond the end');
    const text = decoderFor(page).decode(new Uint8Array(view.buffer, view.byteOffset + at, length));
    const end = text.indexOf('\0');
    return end < 0 ? text : text.slice(0, end);
  };
  const isWide = codePage === UTF16;

  return {
    names(start: number) {
      const names = new Map<number, string>();
      const count = Math.min(view.getUint32(start, true), MOST);
      for (let at = start + 4; names.size < count && at + 8 <= view.byteLength; ) {
        const [id, length] = [view.getUint32(at, true), view.getUint32(at + 4, true)];
        const size = isWide ? length * 2 : length;
        names.set(id, decode(codePage, at + 8, size));
        at += 8 + (isWide ? Math.ceil(size / 4) * 4 : size);
      }
      return names;
    },
    /** Empty for what is no text, number, date or truth. */
    value(start: number): string {
      const at = start + 4;
      switch (view.getUint16(start, true)) {
        case 2:
          return `${view.getInt16(at, true)}`;
        case 3:
          return `${view.getInt32(at, true)}`;
        case 5:
          return `${view.getFloat64(at, true)}`;
        case 11:
          return view.getUint16(at, true) ? t('Oui') : t('Non');
        case 30:
          return decode(codePage, at + 4, view.getUint32(at, true));
        case 31:
          return decode(UTF16, at + 4, view.getUint32(at, true) * 2);
        case 64:
          return dayOf(Number(view.getBigUint64(at, true)) / 10_000 - EPOCH);
        default:
          return '';
      }
    },
  };
}

const LAST = 8.64e15;
const dayOf = (time: number) => (time > 0 && time <= LAST ? new Date(time).toISOString().slice(0, 10) : '');
