// Asks for the passwords of a file whose pages are to come into a document. Loaded with the first file that has any.
import type { EncryptionInfo } from '../../../../core/pdf/encryption/encryptionInfo';
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { asOpened } from '../../../../core/pdf/encryption/openedForPeople';
import { isOwnerPassword, isUserPassword, unlockWith } from '../../../../core/pdf/encryption/passwords';
import { deniedRightsText } from '../../../../core/pdf/encryption/permissions';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { rememberedOwnerPassword, rememberOwnerPassword } from '../../../pdf/opening/ownerPasswords';
import { encryptionOf } from '../../../pdf/opening/readSource';
import type { DocumentFile } from '../../../pdf/opening/source';
import { nextTask } from '../../../pdf/workers/nextTask';
import { setNotice } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';
import { showPrompt } from '../../kit/dialogs/prompts';
import CertificatePrompt from './CertificatePrompt';
import { PasswordDialog } from './PasswordDialog';
import RightsDialog from './RightsDialog';

/** Files that belong together often have one password: it is asked for once. */
const given = defineSlice({ passwords: [] as readonly string[] });

const remember = (app: AppWindow, password: string) =>
  app.set(given, { passwords: [...app.get(given).passwords, password] });

/** What `takeable` does with a protected file. */
export async function unlockFile(
  app: AppWindow,
  file: DocumentFile,
  signal?: AbortSignal,
): Promise<DocumentFile | null> {
  const { name, bytes } = file;
  const encryption = await encryptionOf(bytes, createPauses());
  if (!encryption?.isKnown) return file;
  const opened = await openWith(app, file, encryption, signal);
  if (!opened) return null;

  // A document keeps only its own protection: what this author forbids would be allowed in it, or it could not be saved.
  const { rights } = asOpened(encryption, opened.password ?? '') ?? encryption;
  const reason = deniedRightsText(rights);
  if (!reason) return opened;
  const leave = () => {
    setNotice(app, t('« {name} » reste de côté. {reason}', { name, reason }));
    return null;
  };
  // Nothing lifts what a recipient may not do.
  if (isForPeople(encryption)) return leave();
  const known = knownFor(app, opened, encryption);
  const liftedBy = await firstThat(typed => typed && isOwnerPassword(encryption, typed), known);
  signal?.throwIfAborted();
  const ownerPassword = liftedBy ?? (await askToLift(app, name, encryption, !!opened.password));
  return ownerPassword === null ? leave() : { ...opened, ownerPassword };
}

/** What `readable` does with one. */
export async function openFile(app: AppWindow, file: DocumentFile): Promise<DocumentFile | null> {
  const encryption = await encryptionOf(file.bytes, createPauses());
  return encryption?.isKnown ? openWith(app, file, encryption) : file;
}

const knownFor = (app: AppWindow, { password, ownerPassword }: DocumentFile, encryption: EncryptionInfo) =>
  [password, ownerPassword, rememberedOwnerPassword(encryption), ...app.get(given).passwords].filter(
    password => password !== undefined,
  );

/** Null when the user gives no password: then he has been told. */
async function openWith(app: AppWindow, file: DocumentFile, encryption: EncryptionInfo, signal?: AbortSignal) {
  const known = ['', ...knownFor(app, file, encryption)];
  const openedBy = await firstThat(typed => unlockWith(encryption, typed), known);
  signal?.throwIfAborted();
  const byCertificate = isForPeople(encryption);
  const password =
    openedBy ?? (await (byCertificate ? askForCertificate(app, file) : askToOpen(app, file, encryption)));
  if (password === null) {
    const { name } = file;
    setNotice(
      app,
      byCertificate
        ? t('« {name} » reste de côté : il ne s’ouvre qu’avec le certificat d’un de ses destinataires.', { name })
        : t('« {name} » reste de côté : il est protégé par un mot de passe.', { name }),
    );
    return null;
  }
  return password === (file.password ?? '') ? file : { ...file, password };
}

/** Each password takes some milliseconds to try. */
async function firstThat(fits: (password: string) => unknown, passwords: readonly string[]) {
  for (const password of passwords) {
    if (await fits(password)) return password;
    await nextTask();
  }
  return undefined;
}

/** Null when the user gives up. */
export const askForCertificate = ({ platform }: AppWindow, file: Pick<DocumentFile, 'name' | 'bytes'>) =>
  showPrompt<string | null>(done => (
    <CertificatePrompt file={file} platform={platform} onOpened={done} onCancel={() => done(null)} />
  ));

/** Asks for a password until one opens the file, or the user gives up. */
async function askToOpen(app: AppWindow, { name, password }: DocumentFile, encryption: EncryptionInfo) {
  for (let retry = password !== undefined; ; retry = true) {
    const typed = await showPrompt<string | null>(done => (
      <PasswordDialog
        fileName={name}
        retry={retry}
        forAttachments={encryption.scope === 'attachments'}
        onSubmit={done}
        onCancel={() => done(null)}
      />
    ));
    if (typed !== null && !unlockWith(encryption, typed)) continue;
    if (typed) remember(app, typed);
    return typed;
  }
}

/** Asks for a password until one lifts the restrictions, or the user gives up. */
const askToLift = (app: AppWindow, name: string, encryption: EncryptionInfo, hasOpenPassword: boolean) =>
  showPrompt<string | null>(done => (
    <RightsDialog
      forPages
      fileName={name}
      rights={encryption.rights}
      encryption={encryption}
      hasOpenPassword={hasOpenPassword}
      onUnlock={async typed => {
        if (!(await isOwnerPassword(encryption, typed)))
          return (await isUserPassword(encryption, typed)) ? 'opening' : 'wrong';
        rememberOwnerPassword(encryption, typed);
        remember(app, typed);
        done(typed);
        return 'ok';
      }}
      onClose={() => done(null)}
    />
  ));
