import { t } from '../../i18n';
import { releaseOwner } from '../../tools/releaseOwner';
import { startTool } from '../../tools/startTool';
import { toolUserError } from '../../tools/toolError';
import type { ToolProcess } from '../../tools/toolProcess';
import { integer, sequence } from '../der/writeDer';

interface Request {
  /** The window above which the system asks its questions, or 0. */
  owner: string;
  resolve(signature: Uint8Array): void;
  reject(error: Error): void;
}

interface Signer {
  tool: ToolProcess;
  /** The helper program answers in the order of the requests. */
  waiting: Request[];
}

/** Has the system sign with keys that never leave it. One process serves all signatures, and its user's code with it. */
export function createSystemSigner(exe: string) {
  let current: Signer | undefined;

  function start(): Signer {
    const tool = startTool('certificats-signer', [], { exe });
    const signer: Signer = { tool, waiting: [] };
    function end(error: Error) {
      if (current === signer) current = undefined;
      for (const { owner, reject } of signer.waiting.splice(0)) {
        void releaseOwner(owner);
        reject(error);
      }
    }
    let text = '';
    tool.stdout.on('data', (piece: string) => {
      const lines = (text + piece).split('\n').map(line => line.trim());
      text = lines.pop() ?? '';
      for (const line of lines.filter(Boolean)) answer(line, signer.waiting.shift());
    });
    // What it has still written is read before.
    tool.stdout.once('end', () => end(new Error(explain('EXIT'))));
    tool.once('error', error => end(toolUserError(error)));
    return signer;
  }

  return {
    sign: (thumbprint: string, digest: Uint8Array, parentWindow = '') =>
      new Promise<Uint8Array>((resolve, reject) => {
        try {
          current ??= start();
        } catch (error) {
          throw toolUserError(error);
        }
        const owner = /^\d+$/.test(parentWindow) ? parentWindow : '0';
        current.waiting.push({ owner, resolve, reject });
        current.tool.stdin.write(`${thumbprint} ${Buffer.from(digest).toString('base64')} ${owner}\n`);
      }),
    stop: () => current?.tool.kill(),
  };
}

function answer(line: string, request: Request | undefined) {
  const [kind, value] = [line.slice(0, 3), line.slice(3)];
  const bytes = () => new Uint8Array(Buffer.from(value, 'base64'));
  if (kind === 'OK ') request?.resolve(bytes());
  else if (kind === 'EC ') request?.resolve(ecdsaDer(bytes()));
  else request?.reject(new Error(explain(line.slice(4))));
}

/** From both numbers, one after the other. */
function ecdsaDer(raw: Uint8Array) {
  const half = raw.length / 2;
  return sequence(integer(raw.subarray(0, half)), integer(raw.subarray(half)));
}

const WITHOUT_CARD =
  /jeu de cl|keyset|introuvable|not found|n'existe pas|does not exist|carte|card|périphérique|device/i;

/** What the reasons of the system mean to the one who signs. */
function explain(message: string): string {
  if (/annul|cancel/i.test(message)) return t('Signature annulée (code PIN non saisi).');
  if (message.includes('NORSA')) return t('Ce certificat n’a pas de clé RSA : il ne peut pas signer ici.');
  if (message.includes('EXIT')) return t('Le service de signature de Windows s’est arrêté : réessayez.');
  if (WITHOUT_CARD.test(message))
    return t('Clé privée inaccessible : la clé USB ou la carte à puce est-elle branchée ?');
  return t('Windows n’a pas pu signer : {message}', { message: t(message) });
}
