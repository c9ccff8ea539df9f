import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import type { CertificateInfo } from '../../../../core/signing/request';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/describeLoadError';
import {
  disconnectIdentity,
  forgetIdentity,
  keepPassword,
  loadIdentities,
  recallPassword,
  rememberIdentity,
} from '../../../state/identityFiles';
import { loadPasswordKeep, type PasswordKeep, savePasswordKeep } from '../../../state/signatureOptions';
import { useAppWindow } from '../../../window/hooks';
import { askText } from '../../kit/prompts';

export interface CertificateFile {
  name: string;
  location?: string | undefined;
  bytes: Uint8Array;
  password: string;
  /** Once the password has opened it. */
  certificate?: CertificateInfo;
}

const filePicker = {
  title: t('Identité numérique (fichier .pfx)'),
  filters: [{ name: t('Certificat avec clé'), extensions: ['pfx', 'p12'] }],
};

/**
 * The certificates that the user can sign with: those of the system, with its cards, and one of a file. `onRefresh` is
 * called when he has plugged one in.
 */
export function useCertificates(onRefresh: () => void) {
  const { platform } = useAppWindow();
  const { signing } = platform;
  /** Undefined until they have been read, null where nothing reaches them. */
  const [store, setStore] = useState<CertificateInfo[] | null>();
  const [listing, setListing] = useState(false);
  const [file, setFile] = useState<CertificateFile | null>(null);
  const [identities, setIdentities] = useState(loadIdentities);
  const [keep, setKeep] = useState(loadPasswordKeep);
  const [trouble, setTrouble] = useState('');
  const [said, setSaid] = useState('');
  /** An answer about another file, or another password, comes too late. */
  const latest = useRef<CertificateFile | null>(null);
  const reading = useRef<{ asked: CertificateFile; answer: Promise<boolean> }>(undefined);

  function take(next: CertificateFile | null) {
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

  async function refresh() {
    setListing(true);
    setTrouble('');
    setStore(
      await signing.windowsCertificates().catch(error => {
        setTrouble(describeLoadError(error));
        return [];
      }),
    );
    setListing(false);
  }

  async function read(asked: CertificateFile) {
    const { location, password } = asked;
    try {
      const certificate = await signing.readCertificate(asked.bytes, password);
      if (latest.current !== asked) return false;
      take({ ...asked, certificate });
      if (location === undefined) return true;
      setIdentities(rememberIdentity({ location, name: certificate.name }));
      keepPassword(location, password, keep);
      return true;
    } catch (error) {
      if (latest.current === asked) setTrouble(describeLoadError(error));
      return false;
    }
  }

  /** Answers whether the file can sign. Who leaves the password for the button that signs asks twice. */
  function check(): Promise<boolean> {
    const asked = latest.current;
    if (!asked || asked.certificate) return Promise.resolve(!!asked);
    if (reading.current?.asked !== asked) reading.current = { asked, answer: read(asked) };
    return reading.current.answer;
  }

  /** One that was used before. Its password may still be known. */
  async function takeIdentity(location: string) {
    const read = await platform.readFile(location).catch(error => {
      setTrouble(t('Fichier introuvable : {x}', { x: describeLoadError(error) }));
    });
    if (!read) return;
    const password = recallPassword(location);
    take({ name: fileName(location), location, bytes: read.bytes, password: password ?? '' });
    if (password !== undefined) await check();
  }

  const takeFile = ({ name, location, bytes }: Pick<PlatformFile, 'name' | 'location' | 'bytes'>, password = '') =>
    take({ name, location, bytes, password });

  const pickFile = () =>
    attempt(async () => {
      const [picked] = await platform.pickFiles(filePicker.title, filePicker.filters);
      if (picked) takeFile(picked);
    });

  function disconnect() {
    if (file?.location !== undefined) disconnectIdentity(file.location);
    if (file) takeFile(file);
  }

  const forget = () =>
    attempt(async () => {
      if (file?.location !== undefined) setIdentities(forgetIdentity(file.location));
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

  const open = useEffectEvent(() => {
    void refresh();
    const [last] = identities;
    if (last) void takeIdentity(last.location);
  });
  useEffect(() => open(), []);

  return {
    store,
    listing,
    refresh() {
      onRefresh();
      void refresh();
    },
    file,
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

export type Certificates = ReturnType<typeof useCertificates>;
