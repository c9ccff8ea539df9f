import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import type { CertificateInfo } from '../../../../core/signing/request';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { Platform } from '../../../platform/platform';
import {
  disconnectIdentity,
  forgetIdentity,
  keepPassword,
  recallPassword,
  rememberIdentity,
  useIdentities,
} from '../../../state/signing/identityFiles';
import { loadPasswordKeep, type PasswordKeep, savePasswordKeep } from '../../../state/signing/signatureOptions';
import { askText } from '../dialogs/prompts';
import { KEY_FILES } from './keyFiles';

interface CertificateFile {
  name: string;
  location?: string | undefined;
  bytes: Uint8Array;
  password: string;
  /** Once the password has opened it. */
  certificate?: CertificateInfo;
}

/** The user's own certificate file: at first the one that was used last, which is not read before one `isNeeded`. */
export function useCertificateFile(platform: Platform, isNeeded = true) {
  const { signing } = platform;
  const identities = useIdentities();
  const [file, setFile] = useState<CertificateFile | null>(null);
  const [keep, setKeep] = useState(loadPasswordKeep);
  const [trouble, setTrouble] = useState('');
  const [said, setSaid] = useState('');
  /** An answer about another file, or another password, comes too late. */
  const latest = useRef<CertificateFile | null>(null);
  const checking = useRef<{ asked: CertificateFile; answer: Promise<boolean> }>(undefined);
  /** The file that is being read from the disk. */
  const awaited = useRef<string>(undefined);

  function take(next: CertificateFile | null) {
    awaited.current = undefined;
    latest.current = next;
    setFile(next);
    setTrouble('');
    setSaid('');
  }

  async function attempt(action: () => Promise<unknown>) {
    try {
      await action();
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
  }

  async function open(asked: CertificateFile) {
    const { location, password } = asked;
    try {
      const certificate = await signing.readCertificate(asked.bytes, password);
      if (latest.current !== asked) return false;
      take({ ...asked, certificate });
      if (location === undefined) return true;
      rememberIdentity({ location, name: certificate.name });
      keepPassword(location, password, keep);
      return true;
    } catch (error) {
      if (latest.current === asked) setTrouble(describeLoadError(error));
      return false;
    }
  }

  /** Answers whether the file can sign. Who signs right after he has left the password asks twice. */
  function check(): Promise<boolean> {
    const asked = latest.current;
    if (!asked || asked.certificate) return Promise.resolve(!!asked);
    if (checking.current?.asked !== asked) checking.current = { asked, answer: open(asked) };
    return checking.current.answer;
  }

  /** Takes a file that was used before. Its password may still be known. */
  async function takeIdentity(location: string) {
    awaited.current = location;
    const read = await platform.readFile(location).catch(error => {
      if (awaited.current === location) setTrouble(t('Fichier introuvable : {x}', { x: describeLoadError(error) }));
    });
    // The user may have chosen another one meanwhile.
    if (!read || awaited.current !== location) return;
    const password = recallPassword(location);
    take({ name: fileName(location), location, bytes: read.bytes, password: password ?? '' });
    if (password !== undefined) await check();
  }

  const takeFile = ({ name, location, bytes }: Pick<PlatformFile, 'name' | 'location' | 'bytes'>, password = '') =>
    take({ name, location, bytes, password });

  const pickFile = () =>
    attempt(async () => {
      const [picked] = await platform.pickFiles(t('Identité numérique (fichier .pfx)'), [KEY_FILES], false);
      if (picked) takeFile(picked);
    });

  function disconnect() {
    if (file?.location !== undefined) disconnectIdentity(file.location);
    if (file) takeFile(file);
  }

  const forget = () =>
    attempt(async () => {
      if (file?.location !== undefined) forgetIdentity(file.location);
      take(null);
    });

  async function changePassword() {
    const location = file?.location;
    const title = t('Changer le mot de passe du fichier');
    const ask = (label: string) => askText({ title, label, password: true });
    const former = location !== undefined && (await ask(t('Mot de passe actuel du fichier :')));
    if (typeof former !== 'string' || location === undefined) return;
    const next = await ask(t('Nouveau mot de passe (6 caractères au moins) :'));
    if (next === null) return;
    const repeated = await ask(t('Retapez le nouveau mot de passe :'));
    if (repeated === null) return;
    if (repeated !== next) return setTrouble(t('Les deux mots de passe ne sont pas identiques.'));
    await attempt(async () => {
      await signing.changePfxPassword(location, former, next);
      disconnectIdentity(location);
      await takeIdentity(location);
      setSaid(
        t(
          'Mot de passe changé (l’ancien fichier est gardé à côté, en « .ancien »). Saisissez le nouveau mot de passe.',
        ),
      );
    });
  }

  function changeKeep(next: PasswordKeep) {
    savePasswordKeep(next);
    setKeep(next);
    if (file?.certificate && file.location !== undefined) keepPassword(file.location, file.password, next);
  }

  const takeLast = useEffectEvent(() => {
    const [last] = identities;
    if (last && !latest.current) void takeIdentity(last.location);
  });
  useEffect(() => {
    if (isNeeded) takeLast();
  }, [isNeeded]);

  return {
    chosen: file,
    identities,
    keep,
    trouble,
    said,
    check,
    takeIdentity,
    takeFile,
    pickFile,
    setPassword: (password: string) => file && takeFile(file, password),
    disconnect,
    forget,
    changePassword,
    changeKeep,
  };
}

export type CertificateFileChoice = ReturnType<typeof useCertificateFile>;
