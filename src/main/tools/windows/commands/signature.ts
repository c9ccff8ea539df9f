import { X509Certificate } from 'node:crypto';
import koffi from 'koffi';
import { holdFile } from '../../../system/windows/holdFile';
import { guid } from '../calls/com';
import { library } from '../calls/library';
import { productVersion } from '../calls/productVersion';
import { WindowsError } from '../calls/windowsError';
import type { Command } from '../command';

const FILE = koffi.struct({ size: 'uint32', path: 'str16', handle: 'intptr_t', kind: 'void *' });
const QUESTION = koffi.struct({
  size: 'uint32',
  policy: 'void *',
  client: 'void *',
  dialogs: 'uint32',
  revocation: 'uint32',
  subject: 'uint32',
  file: 'void *',
  step: 'uint32',
  state: 'void *',
  address: 'void *',
  flags: 'uint32',
  use: 'uint32',
});
const SIGNER = koffi.struct({
  size: 'uint32',
  time: koffi.array('uint32', 2),
  certificateCount: 'uint32',
  certificates: 'void *',
  kind: 'uint32',
  message: 'void *',
  error: 'uint32',
  counterSignerCount: 'uint32',
  counterSigners: 'void *',
  chain: 'void *',
});
const CERTIFICATE = koffi.struct({ encoding: 'uint32', bytes: 'void *', length: 'uint32' });

const wintrust = library('wintrust.dll');
const judge: (window: number, policy: Buffer, question: unknown) => number = wintrust.func(
  'int32 __stdcall WinVerifyTrust(intptr_t window, void *policy, void *question)',
);
const dataOf: (state: unknown) => unknown = wintrust.func(
  'void * __stdcall WTHelperProvDataFromStateData(void *state)',
);
const signerOf: (data: unknown, place: number, isCounterSigner: number, counterPlace: number) => unknown =
  wintrust.func(
    'void * __stdcall WTHelperGetProvSignerFromChain(void *data, uint32 place, int32 isCounterSigner, uint32 counterPlace)',
  );
const systemMetric: (which: number) => number = library('user32.dll').func(
  'int32 __stdcall GetSystemMetrics(int32 which)',
);

const GENERIC_VERIFY = guid('00AAC56B-CD44-11D0-8CC2-00C04FC295EE');
const NO_WINDOW = -1;
const NO_DIALOGS = 2;
const WHOLE_CHAIN = 1;
const A_FILE = 1;
const VERIFY = 1;
const CLOSE = 2;
/** Roots can't be revoked, and asking for it fails. MD2 and MD4 are broken. */
const FLAGS = 0x80 | 0x2000;
const SESSION_ENDS = 0x2000;
/** No verdict: the file can't be read, nobody tells who is revoked where a rule of the workstation asks for it, or the system has failed. */
const UNDECIDED = [0x80092003, 0x80092012, 0x80092013, 0x80096001, 0x800b010e];

/**
 * What a chain of certificates must not be: revoked, changed, made for something else, without a known authority, in a
 * circle, incomplete or distrusted. Two things are Windows' own matter: a signature with a time stamp outlives its
 * certificate, and an authority may be out of reach when it is asked whom it has revoked.
 */
const BROKEN = 0x4 | 0x8 | 0x10 | 0x20 | 0x80 | 0x10000 | 0x4000000;

const run: Command = call => {
  const path = call.option('--fichier');
  // All that is said of it is then true of one and the same file.
  const release = holdFile(path);
  try {
    return {
      ...judgeFile(path),
      version: productVersion(path),
      sessionEnds: systemMetric(SESSION_ENDS) !== 0,
    };
  } finally {
    release();
  }
};
export default run;

function judgeFile(path: string) {
  // Windows refers to both until its state is closed: the end of this process gives them back.
  const file = koffi.alloc(FILE, 1);
  const question = koffi.alloc(QUESTION, 1);
  koffi.encode(file, FILE, { size: koffi.sizeof(FILE), path, handle: 0, kind: null });
  const asked = {
    size: koffi.sizeof(QUESTION),
    policy: null,
    client: null,
    dialogs: NO_DIALOGS,
    revocation: WHOLE_CHAIN,
    subject: A_FILE,
    file,
    address: null,
    flags: FLAGS,
    use: 0,
  };
  koffi.encode(question, QUESTION, { ...asked, step: VERIFY, state: null });
  const result = judge(NO_WINDOW, GENERIC_VERIFY, question);
  const { state } = koffi.decode(question, QUESTION);
  const signer = readSigner(state);
  koffi.encode(question, QUESTION, { ...asked, step: CLOSE, state });
  judge(NO_WINDOW, GENERIC_VERIFY, question);
  if (UNDECIDED.includes(result >>> 0)) throw new WindowsError(result);
  return {
    trusted: result === 0 && signer?.isTrusted === true,
    code: `0x${(result >>> 0).toString(16).padStart(8, '0')}`,
    publisher: signer?.name,
    subject: signer?.subject,
  };
}

/** Who has signed, by the certificate that was judged: one read from the file might be another. */
function readSigner(state: unknown) {
  const data = state && dataOf(state);
  const signer = data && signerOf(data, 0, 0, 0);
  // Programs have one. Of several, the first might not be the one that counts.
  if (!signer || signerOf(data, 1, 0, 0)) return undefined;
  const { certificateCount, certificates, chain } = koffi.decode(signer, SIGNER);
  if (!certificateCount || !chain) return undefined;
  const { bytes, length } = koffi.decode(koffi.decode(certificates, 8, 'void *'), CERTIFICATE);
  const certificate = new X509Certificate(Buffer.from(koffi.view(bytes, length)));
  const { CN: name } = certificate.toLegacyObject().subject;
  return {
    // Of several names, one might be somebody else's.
    name: typeof name === 'string' ? name : '',
    subject: certificate.subject.replaceAll('\n', ', '),
    // Wine's own answer lets unknown authorities pass.
    isTrusted: (koffi.decode(chain, 4, 'uint32') & BROKEN) === 0,
  };
}
