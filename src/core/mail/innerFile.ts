import { joinBytes } from '../../shared/joinBytes';
import { writeCfb } from '../compoundFiles/writeCfb';
import type { EmailFile } from './emailDocument';
import { fileNameFor } from './fileNameFor';
import { HEADER_SIZES, outlookFolder, PROPERTIES, type Streams } from './outlookFolder';

const NAMES_OF_PROPERTIES = '__nameid_version1.0/';
const OUTLOOK = 'application/vnd.ms-outlook';

/** What makes a compound file a message for Windows. */
const CLASS_ID = Uint8Array.from([0x0b, 0x0d, 2, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0x46]);

/** By the streams that documents of Office have when they lie in another file. */
const OFFICE = [
  ['WordDocument', '.doc'],
  ['Workbook', '.xls'],
  ['PowerPoint Document', '.ppt'],
] as const;
/** Streams that hold the whole file. */
const WHOLE = ['Package', 'CONTENTS'];

/** What lies in an Outlook message as a folder and not as a file, such as another message: the file that it would be. */
export function innerFile(streams: Streams, attachment: string, name: string): EmailFile[] {
  const folder = `${attachment}__substg1.0_3701000D/`;
  const inner = new Map(
    Array.from(streams)
      .filter(([path]) => path.startsWith(folder))
      .map(([path, bytes]): [string, Uint8Array] => [path.slice(folder.length), bytes]),
  );
  if (inner.size === 0) return [];
  const properties = inner.get(PROPERTIES);
  if (!properties) {
    const whole = WHOLE.map(stream => inner.get(stream)).find(bytes => bytes);
    const extension = OFFICE.find(([stream]) => inner.has(stream))?.[1] ?? '';
    const contentType = 'application/octet-stream';
    return [
      { name: fileNameFor(name + extension, contentType), contentType, bytes: whole ?? writeCfb(inner), ids: [] },
    ];
  }
  // The header of a message that is a file has eight more bytes.
  const { inner: short, message } = HEADER_SIZES;
  const more = new Uint8Array(message - short);
  inner.set(PROPERTIES, joinBytes([properties.subarray(0, short), more, properties.subarray(short)]));
  // Only the outermost message has the names of properties, and they are valid in all.
  for (const [path, bytes] of streams) if (path.startsWith(NAMES_OF_PROPERTIES)) inner.set(path, bytes);
  const subject = outlookFolder(streams, folder, short).text(0x0037) || name;
  return [
    {
      name: fileNameFor(subject && `${subject}.msg`, OUTLOOK),
      contentType: OUTLOOK,
      bytes: writeCfb(inner, CLASS_ID),
      ids: [],
    },
  ];
}
