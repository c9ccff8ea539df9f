import koffi from 'koffi';
import { registryText } from '../../../system/windows/registryText';
import { createObject, guid, method } from '../calls/com';
import { library, type WindowsCall } from '../calls/library';
import { WindowsError } from '../calls/windowsError';
import type { Command } from '../command';

const ASSOCIATIONS = guid('591209C7-767B-42B2-9FBA-44EE4615F2C7');
const AS_REGISTRATION = guid('4E530B0A-E611-4C77-A3AC-9031D022281B');
const queryCurrentDefault = method(3, 'str16', 'int32', 'int32', koffi.out(koffi.pointer('str16')));
const A_TYPE = 0;
const FOR_THIS_USER = 1;
const NO_PROGRAM = 0x80070483;

const queryAssociation: WindowsCall = library('shlwapi.dll').func(
  'int32 __stdcall AssocQueryStringW(uint32 how, int32 what, str16 kind, str16 verb, _Out_ void *text, _Inout_ uint32 *length)',
);
const ITS_PROGRAM = 2;
const LONGEST_PATH = 32_768;

/** The name by which the installer registers the program. */
const NAME = 'OstrelPDF';

const run: Command = call => {
  const exe = call.option('--exe').toLowerCase();
  const scope = (['user', 'machine'] as const).find(root => programOf(registeredKind(root)) === exe);
  return { found: scope !== undefined, isDefault: programOf(presentKind()) === exe, scope };
};
export default run;

/** The kind of document that PDF files become when the program opens them, as it is registered for this user or for all. */
function registeredKind(root: 'user' | 'machine') {
  const { text: capabilities } = registryText(root, 'Software\\RegisteredApplications', NAME);
  return capabilities && registryText(root, `${capabilities}\\FileAssociations`, '.pdf').text;
}

/** The one that they are now. A user who has chosen a program himself may have given them one of its own. */
function presentKind() {
  const found: [string | null] = [null];
  try {
    queryCurrentDefault(createObject(ASSOCIATIONS, AS_REGISTRATION), '.pdf', A_TYPE, FOR_THIS_USER, found);
  } catch (error) {
    if (!(error instanceof WindowsError) || error.code !== NO_PROGRAM) throw error;
  }
  return found[0] ?? '';
}

/** The program that opens documents of this kind, in small letters. */
function programOf(kind: string) {
  const text = Buffer.alloc(2 * LONGEST_PATH);
  if (!kind || queryAssociation(0, ITS_PROGRAM, kind, null, text, [LONGEST_PATH]) !== 0) return '';
  const [path = ''] = text.toString('utf16le').split('\0');
  return path.toLowerCase();
}
