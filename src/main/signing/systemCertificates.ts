import type { CertificateInfo } from '../../core/signing/request';
import { byText } from '../../shared/byText';
import { isRecord } from '../../shared/json';
import { t } from '../i18n';
import { type RunOptions, runTool } from '../tools/runTool';
import { errorOf, toolData } from '../tools/toolAnswer';
import { ToolError } from '../tools/toolError';
import { toolPath } from '../tools/toolPath';
import { tryCertificate } from './certificates/certificate';
import { certificateInfo } from './certificates/certificateInfo';
import { createSystemSigner } from './keys/systemSigner';
import type { CoreServices } from './thread/coreServices';

/** The certificates of the system and of its cards. Their keys stay where they are. */
export interface SystemCertificates extends Pick<CoreServices, 'certificateChain' | 'signDigest'> {
  /** The certificates that can sign; null without the helper program, which alone reaches them. */
  list(): Promise<CertificateInfo[] | null>;
  /** Adds a certificate file, and gives its thumbprint. */
  add(p12: Uint8Array, password: string): Promise<string>;
  stop(): void;
}

interface ListedCertificate {
  info: CertificateInfo & { thumbprint: string };
  /** As they were received, the certificate itself first. */
  chain: Uint8Array[];
}

const THUMBPRINT = /^[0-9A-F]{40}$/;

export function createSystemCertificates(exe = toolPath()): SystemCertificates {
  const signer = createSystemSigner(exe);
  const run = (command: string, options: RunOptions = {}) => runTool(command, [], { ...options, exe });
  /** By thumbprint, as last listed. */
  let known: ReadonlyMap<string, ListedCertificate> = new Map();

  async function list() {
    const answer = await run('certificats-liste')
      .then(toolData)
      .catch(cause => {
        if (isOutOfReach(cause)) return null;
        throw new Error(t('Lecture des certificats de Windows impossible.'), { cause });
      });
    if (!answer) return null;
    const listed = (Array.isArray(answer) ? answer : []).flatMap(entry => readEntry(entry) ?? []);
    known = new Map(listed.map(entry => [entry.info.thumbprint, entry]));
    return [...known.values()].map(({ info }) => info).toSorted((a, b) => byText(a.name, b.name));
  }

  return {
    list,
    async add(p12, password) {
      const input = `${password}\n${Buffer.from(p12).toString('base64')}\n`;
      const { code, data } = await run('certificats-importer', { timeout: 0, input }).catch(cause => {
        throw isOutOfReach(cause) ? outOfReach() : new Error(t('Ajout au magasin de Windows impossible.'), { cause });
      });
      const thumbprint = isRecord(data) ? String(data.thumbprint).toUpperCase() : '';
      if (code === 0 && THUMBPRINT.test(thumbprint)) return thumbprint;
      throw new Error(
        /password|mot de passe/i.test(errorOf(data))
          ? t('Mot de passe du certificat incorrect.')
          : t('Ajout au magasin de Windows impossible.'),
      );
    },
    async certificateChain(asked) {
      const thumbprint = asked.toUpperCase();
      if (!THUMBPRINT.test(thumbprint)) throw new Error(t('Certificat de Windows inconnu.'));
      if (!known.has(thumbprint) && !(await list())) throw outOfReach();
      const found = known.get(thumbprint);
      if (found) return found.chain;
      throw new Error(t('Ce certificat n’est plus disponible : la clé USB ou la carte à puce est-elle branchée ?'));
    },
    signDigest: (thumbprint, digest, parentWindow) => signer.sign(thumbprint.toUpperCase(), digest, parentWindow),
    stop: signer.stop,
  };
}

const isOutOfReach = (error: unknown) => error instanceof ToolError && error.reason === 'absent';

const outOfReach = () =>
  new Error(t('Les certificats de Windows ne sont pas accessibles ici : choisissez un fichier .pfx ou .p12.'));

/** Undefined for what is none. A certificate under the thumbprint of another would sign in its place. */
function readEntry(entry: unknown): ListedCertificate | undefined {
  const { thumbprint, chain } = isRecord(entry) ? entry : {};
  if (!Array.isArray(chain)) return undefined;
  const ders = chain.map(text => new Uint8Array(Buffer.from(String(text), 'base64')));
  const certificate = ders[0] && tryCertificate(ders[0]);
  const info = certificate && certificateInfo(certificate);
  if (!info || info.sha1 !== String(thumbprint).toUpperCase()) return undefined;
  return { info: { ...info, thumbprint: info.sha1 }, chain: ders };
}
