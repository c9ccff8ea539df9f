import { isCfb, readCfb } from '../compoundFiles/readCfb';
import { entriesByName } from '../zip/zipEntries';
import { readXmlPart } from './readXmlPart';

const LOCKED_WORD = 0x0100;
const LOCKED_RECORD = 0x2f;
const RECORDS = 20;
const LOCKED_SLIDES = 0xf3d1c4df;

/** Whether a password is needed to read the document. */
export async function isProtected(bytes: Uint8Array): Promise<boolean> {
  if (isCfb(bytes)) return isLockedFile(bytes);
  let isLocked = false;
  await readXmlPart(entriesByName(bytes).get('META-INF/manifest.xml'), {
    open(name) {
      isLocked ||= name === 'manifest:encryption-data';
    },
  });
  return isLocked;
}

function isLockedFile(bytes: Uint8Array) {
  try {
    const streams = readCfb(bytes);
    const numbers = (name: string) => {
      const { buffer, byteOffset, length } = streams.get(name) ?? new Uint8Array(64);
      return new DataView(buffer, byteOffset, length);
    };
    return (
      // A document of the newer formats, whole.
      streams.has('EncryptedPackage') ||
      (numbers('WordDocument').getUint16(10, true) & LOCKED_WORD) !== 0 ||
      numbers('Current User').getUint32(12, true) === LOCKED_SLIDES ||
      hasLock(numbers(streams.has('Workbook') ? 'Workbook' : 'Book'))
    );
  } catch {
    return false;
  }
}

/** The lock is among the first records of a workbook. */
function hasLock(workbook: DataView) {
  for (let at = 0, count = 0; count < RECORDS && at + 4 <= workbook.byteLength; count++) {
    if (workbook.getUint16(at, true) === LOCKED_RECORD) return true;
    at += 4 + workbook.getUint16(at + 2, true);
  }
  return false;
}
