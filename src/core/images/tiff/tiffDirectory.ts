import { t } from '../../i18n';
import { unreadable } from '../../pictures/rasterImage';

/** Of the TIFF 6.0 specification and its supplements. */
const TAGS = {
  newSubfileType: 254,
  subfileType: 255,
  width: 256,
  height: 257,
  bits: 258,
  compression: 259,
  colors: 262,
  fillOrder: 266,
  stripOffsets: 273,
  orientation: 274,
  samples: 277,
  rowsPerStrip: 278,
  stripLengths: 279,
  xResolution: 282,
  yResolution: 283,
  planes: 284,
  faxOptions: 292,
  resolutionUnit: 296,
  predictor: 317,
  palette: 320,
  tileWidth: 322,
  tileHeight: 323,
  tileOffsets: 324,
  tileLengths: 325,
  extraSamples: 338,
  sampleFormat: 339,
  jpegTables: 347,
  jpegOffset: 513,
  jpegLength: 514,
  subsampling: 530,
  blackAndWhite: 532,
};
type Tag = keyof typeof TAGS;

/** How many bytes a value has, by its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4, 0, 0, 8, 8, 8];
const FRACTION = 5;

interface Entry {
  type: number;
  count: number;
  at: number;
}

/** What a file says of one of its images. Values are read when they are asked for. */
export class TiffDirectory {
  constructor(
    readonly file: TiffNumbers,
    private readonly entries: ReadonlyMap<number, Entry>,
  ) {}

  numbers(tag: Tag): number[] {
    const { type, count, at } = this.entries.get(TAGS[tag]) ?? { type: 0, count: 0, at: 0 };
    const size = SIZES[type] as number;
    return Array.from({ length: count }, (_, index) => {
      const start = at + index * size;
      if (type !== FRACTION) return this.file.read(start, size);
      return this.file.read(start, 4) / this.file.read(start + 4, 4);
    });
  }

  number(tag: Tag, otherwise = 0): number {
    return this.numbers(tag)[0] ?? otherwise;
  }

  bytes(tag: Tag): Uint8Array {
    const { count, at } = this.entries.get(TAGS[tag]) ?? { count: 0, at: 0 };
    return this.file.bytes.subarray(at, at + count);
  }
}

/** The file, and the order in which it writes the bytes of a number. Beyond its end are zeros. */
export class TiffNumbers {
  readonly isLittle: boolean;
  private readonly view: DataView;

  constructor(readonly bytes: Uint8Array) {
    this.isLittle = bytes[0] === 0x49;
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  read(at: number, size: number): number {
    if (at + size > this.bytes.length) return 0;
    if (size === 1) return this.view.getUint8(at);
    if (size === 2) return this.view.getUint16(at, this.isLittle);
    if (size === 4) return this.view.getUint32(at, this.isLittle);
    return Number(this.view.getBigUint64(at, this.isLittle));
  }
}

const LARGE_FILE = 43;
const MOST_IMAGES = 10_000;

/** In the order of the file. Fails with a sentence for the user when the file ends before they do. */
export function tiffDirectories(bytes: Uint8Array): TiffDirectory[] {
  const file = new TiffNumbers(bytes);
  const isLarge = file.read(2, 2) === LARGE_FILE;
  const [countSize, offsetSize, entrySize] = isLarge ? [8, 8, 20] : [2, 4, 12];
  const directories = new Map<number, TiffDirectory>();
  let at = file.read(isLarge ? 8 : 4, offsetSize);
  // A file may lead back to an image that it has told already.
  while (at !== 0 && !directories.has(at)) {
    const count = file.read(at, countSize);
    const first = at + countSize;
    const end = first + count * entrySize;
    if (at + countSize > bytes.length) throw unreadable('TIFF', t('données incomplètes'));
    // Some writers leave anything at all after the last image.
    if (count === 0 || !SIZES[file.read(first + 2, 2)]) break;
    if (end > bytes.length) throw unreadable('TIFF', t('données incomplètes'));
    if (directories.size === MOST_IMAGES) throw unreadable('TIFF', t('trop d’images'));

    const entries = new Map<number, Entry>();
    for (let entry = first; entry < end; entry += entrySize) {
      const type = file.read(entry + 2, 2);
      const length = file.read(entry + 4, offsetSize) * (SIZES[type] ?? 0);
      // Short values stand in the entry itself.
      const value = entry + 4 + offsetSize;
      const start = length > offsetSize ? file.read(value, offsetSize) : value;
      if (length > 0 && start + length <= bytes.length)
        entries.set(file.read(entry, 2), { type, count: file.read(entry + 4, offsetSize), at: start });
    }
    directories.set(at, new TiffDirectory(file, entries));
    at = file.read(end, offsetSize);
  }
  return [...directories.values()];
}
