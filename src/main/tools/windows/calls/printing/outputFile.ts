import koffi from 'koffi';
import { safeFileName } from '../../../../../core/pages/splitting/fileNames';
import type { Call } from '../../command';
import { library } from '../library';
import { checkCancelled, questionOwner } from './questions';
import { asksForFile, type Printer, printerFacts, untilZero } from './spooler';

const FILE_DIALOG = koffi.struct({
  size: 'uint32',
  owner: 'uintptr_t',
  program: 'uintptr_t',
  filter: 'void *',
  customFilter: 'void *',
  customLength: 'uint32',
  chosenFilter: 'uint32',
  file: 'void *',
  fileLength: 'uint32',
  title: 'void *',
  titleLength: 'uint32',
  folder: 'void *',
  caption: 'void *',
  flags: 'uint32',
  nameAt: 'uint16',
  extensionAt: 'uint16',
  extension: 'str16',
  data: 'intptr_t',
  hook: 'void *',
  template: 'void *',
  reserved: 'void *',
  reservedNumber: 'uint32',
  moreFlags: 'uint32',
});
const askForFile: (dialog: object) => number = library('comdlg32.dll').func('__stdcall', 'GetSaveFileNameW', 'int32', [
  koffi.pointer(FILE_DIALOG),
]);
const ASK_BEFORE_REPLACING = 2;
const STAY_IN_FOLDER = 8;
const FOLDER_EXISTS = 0x800;
const LONGEST = 32_767;

/**
 * The file into which a printer such as « Microsoft Print to PDF » is to print. Null for one that prints on paper,
 * undefined when the user gives up. Windows would ask by itself, but behind the other windows.
 */
export async function outputFile(printer: Printer, name: string, write: Call['write']) {
  const { port, driver } = printerFacts(printer);
  if (!asksForFile(port)) return null;
  const extension = /pdf/i.test(driver) ? 'pdf' : /xps/i.test(driver) ? 'oxps' : 'prn';
  const file = Buffer.alloc(2 * LONGEST);
  file.write(`${safeFileName(name, undefined, 'Document')}.${extension}`, 'utf16le');
  await write('@pret');
  const isChosen = askForFile({
    size: koffi.sizeof(FILE_DIALOG),
    owner: questionOwner(),
    filter: Buffer.from(`*.${extension}\0*.${extension}\0\0`, 'utf16le'),
    file,
    fileLength: LONGEST,
    flags: ASK_BEFORE_REPLACING | STAY_IN_FOLDER | FOLDER_EXISTS,
    extension,
  });
  const chosen = isChosen ? untilZero(file) : checkCancelled();
  await write('@ferme');
  return chosen;
}
