import { spawn } from 'node:child_process';
import { tmpdir } from 'node:os';
import { createInterface } from 'node:readline';
import koffi from 'koffi';
import { letNextToFront } from '../calls/front';
import { library, type WindowsCall } from '../calls/library';
import type { Command } from '../command';

const person = koffi.struct({
  reserved: 'uint32',
  kind: 'uint32',
  name: 'str16',
  address: 'str16',
  idSize: 'uint32',
  id: 'void *',
});
const file = koffi.struct({
  reserved: 'uint32',
  flags: 'uint32',
  position: 'uint32',
  path: 'str16',
  name: 'str16',
  type: 'void *',
});
const message = koffi.struct({
  reserved: 'uint32',
  subject: 'str16',
  text: 'str16',
  type: 'str16',
  date: 'str16',
  conversation: 'str16',
  flags: 'uint32',
  from: 'void *',
  peopleCount: 'uint32',
  people: koffi.pointer(person),
  fileCount: 'uint32',
  files: koffi.pointer(file),
});
/** Given to the process that calls the mail program. */
const ELSEWHERE = '--ici';

const TO = 1;
/** Not within the text. */
const BELOW_TEXT = 0xffffffff;

const LOGON_UI = 1;
const DIALOG = 8;
/** Windows would write letters that the mail program doesn't know as question marks. */
const FORCE_UNICODE = 0x40000;
const GIVEN_UP = 1;
const NO_UNICODE = 27;

const kernel32 = library('kernel32.dll');
const toCodePage: WindowsCall = kernel32.func(
  'int __stdcall WideCharToMultiByte(uint32 page, uint32 how, str16 text, int length, _Out_ void *coded, int size, void *other, void *missed)',
);
const fromCodePage: WindowsCall = kernel32.func(
  'int __stdcall MultiByteToWideChar(uint32 page, uint32 how, void *coded, int length, _Out_ void *text, int size)',
);
const OF_SYSTEM = 0;
/** In no code page does a letter take more bytes. */
const LONGEST_LETTER = 4;

/** Whether programs that know no Unicode read it as it stands. */
function survivesCodePage(text: string) {
  const coded = Buffer.alloc(LONGEST_LETTER * text.length + 1);
  const length = toCodePage(OF_SYSTEM, 0, text, text.length, coded, coded.length, null, null);
  const read = Buffer.alloc(2 * coded.length);
  return read.toString('utf16le', 0, 2 * fromCodePage(OF_SYSTEM, 0, coded, length, read, coded.length)) === text;
}

const linesOf = (name: string) => (process.env[name] ?? '').split('\n').filter(line => line);

/** Shows the message. Returns once the user has dealt with it, or at once: that is up to his mail program. */
function openMessage() {
  const sendMail = library('mapi32.dll').func('__stdcall', 'MAPISendMailW', 'uint32', [
    'uintptr_t',
    'uintptr_t',
    koffi.pointer(message),
    'uint32',
    'uint32',
  ]);
  const names = linesOf('OSTREL_MAIL_NAME');
  const paths = linesOf('OSTREL_MAIL_PATH');
  const people = linesOf('OSTREL_MAIL_TO').map(line => line.split('\t'));
  const { OSTREL_MAIL_SUBJECT: subject = '', OSTREL_MAIL_BODY: text = '' } = process.env;
  const send = (how: number, written: (text: string) => string): number =>
    sendMail(
      0,
      0,
      {
        subject: written(subject),
        text: written(text).replace(/\r?\n/g, '\r\n'),
        peopleCount: people.length,
        people: people.map(([name, address]) => ({ kind: TO, name, address: `SMTP:${address}` })),
        fileCount: paths.length,
        files: paths.map((path, index) => ({ position: BELOW_TEXT, path, name: names[index] })),
      },
      LOGON_UI | DIALOG | how,
      0,
    );

  letNextToFront();
  const result = send(FORCE_UNICODE, text => text);
  if (result !== NO_UNICODE) return result;
  if (![...paths, ...names, ...people.flat()].every(survivesCodePage))
    throw new Error('La messagerie ne connaît pas Unicode : des noms s’y perdraient.');
  // Windows writes the rest in the code page, which has only the wider of both no-break spaces.
  return send(0, text => text.replaceAll('\u202f', '\u00a0'));
}

/**
 * Some mail programs show their window from the process that calls them. That one outlives the program, or a message that
 * the user is writing would go with it.
 */
async function openElsewhere(): Promise<unknown> {
  const { stdout } = spawn(process.execPath, [...process.argv.slice(1), ELSEWHERE, '1'], {
    detached: true,
    // It would hold the user's folder.
    cwd: tmpdir(),
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  // What the mail program has left running may hold up its end, and some write lines of their own.
  for await (const line of createInterface(stdout)) {
    if (!line.startsWith('{')) continue;
    const { error, ...answer } = JSON.parse(line);
    if (error) throw new Error(error);
    return answer;
  }
  throw new Error('La messagerie s’est arrêtée sans répondre.');
}

const run: Command = ({ option }) => {
  if (!option(ELSEWHERE)) return openElsewhere();
  const mapi = openMessage();
  if (mapi > GIVEN_UP) throw new Error(`La messagerie n’a pas ouvert de message (MAPI ${mapi}).`);
  return { mapi };
};
export default run;
