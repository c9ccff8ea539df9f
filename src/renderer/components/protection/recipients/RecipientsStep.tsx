/*
 * Gathers the people for whom the document will be encrypted: from certificate files, from
 * approved contacts, or from the user's own file with a key. Each source ends in readRecipient,
 * whose result joins the list that the parent keeps. The contacts, the open panels and the
 * messages are local. Recipients are told apart by der, so one certificate appears once whatever
 * it came from.
 */
import { useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS, type Permissions } from '../../../../core/pdf/encryption/permissions';
import { latin1Bytes } from '../../../../core/pdf/strings';
import type { ApprovedIdentity } from '../../../../core/signing/report';
import { byText } from '../../../../shared/byText';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { CertificateFileDialog } from '../../kit/certificates/CertificateFileDialog';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { type Contact, ContactList } from './ContactList';
import { RecipientEntry } from './RecipientEntry';

/**
 * What the step needs from outside. The file readers reject on failure, whereas a user who
 * declines to add contacts gives null, which is no error.
 */
export interface RecipientSources {
  pickCertificates(): Promise<Pick<PlatformFile, 'name' | 'bytes'>[]>;
  /** A certificate file. Fails with a sentence. */
  readRecipient(file: Uint8Array): Promise<CertificateRecipient>;
  contacts(): Promise<readonly ApprovedIdentity[]>;
  /** Null when the user does not agree. */
  addContacts(files: Uint8Array[]): Promise<number | null>;
  /** The certificate of a file with a key. */
  readOwn(p12: Uint8Array, password: string): Promise<Uint8Array>;
}

interface RecipientsStepProps extends RecipientSources {
  recipients: readonly CertificateRecipient[];
  permissions: Permissions;
  /** The document came with recipients of its own, who are not known. */
  reopened: boolean;
  /**
   * Takes a function, not a list: files and passwords are awaited, and a list captured before the
   * wait could undo what was changed meanwhile.
   */
  onChange(change: (recipients: readonly CertificateRecipient[]) => readonly CertificateRecipient[]): void;
}

export function RecipientsStep(props: RecipientsStepProps) {
  const { recipients, permissions, reopened, onChange, pickCertificates, readRecipient, addContacts, readOwn } = props;
  // Undefined means not read yet, or out of date since a contact was added.
  const [contacts, setContacts] = useState<readonly Contact[]>();
  const [showsContacts, setShowsContacts] = useState(false);
  const [asksForOwn, setAsksForOwn] = useState(false);
  const [note, setNote] = useState('');
  const { trouble, attempt } = useAttempt();

  // Whoever is present already keeps his place and his own rights. With A present and A and B
  // added, the result is the present A, then B.
  const add = (added: readonly CertificateRecipient[]) =>
    onChange(present => {
      const all = new Map(present.map(recipient => [recipient.der, recipient]));
      for (const recipient of added) if (!all.has(recipient.der)) all.set(recipient.der, recipient);
      return [...all.values()];
    });

  const readContacts = () =>
    attempt(async () => {
      // An identity without a stored certificate has nothing to encrypt for, so it isn't listed.
      const identities = (await props.contacts()).filter(({ der }) => der);
      const read = await Promise.all(
        identities.map(async ({ name, email, issuer, validTo, der }): Promise<Contact> => {
          try {
            // The der is base64 text: atob gives one character per byte, and latin1Bytes turns
            // these into the bytes that readRecipient expects.
            return { recipient: await readRecipient(latin1Bytes(atob(der))) };
          } catch (error) {
            // Caught for each contact, because one rejection would fail the whole Promise.all. The
            // stored identity stands in for the recipient that couldn't be read, and the refusal
            // keeps it from being ticked.
            return { recipient: { name, email, issuer, validTo, der }, refusal: describeLoadError(error) };
          }
        }),
      );
      setContacts(
        read.sort(
          ({ recipient: one }, { recipient: other }) =>
            // Of several certificates, the newest is the one whose key its owner still has.
            byText(one.name, other.name) || Date.parse(other.validTo) - Date.parse(one.validTo),
        ),
      );
    });

  function toggleContacts() {
    setShowsContacts(!showsContacts);
    // showsContacts still has its value from before the click, so this is the moment of opening.
    // Contacts that were read once are kept when the panel is closed and opened again.
    if (!showsContacts && !contacts) void readContacts();
  }

  // Serves two buttons: with asContacts the certificates also go to the approved identities. The
  // order matters: read all files, then ask about the contacts, then add the recipients.
  const addFiles = (asContacts: boolean) =>
    attempt(async () => {
      setNote('');
      const files = await pickCertificates();
      // No file picked: the list stays as it is.
      if (!files.length) return;
      // Collected first and added after the loop, so that one unreadable file among several leaves
      // the list untouched.
      const added: CertificateRecipient[] = [];
      for (const { name, bytes } of files) {
        try {
          added.push(await readRecipient(bytes));
        } catch (error) {
          // Several files can be picked at once, so the message names the one that failed.
          throw new Error(t('{name} : {error}', { name, error: describeLoadError(error) }));
        }
      }
      // Null is a refusal by the user: then nobody becomes a recipient either. A count of 0 is not
      // a refusal and goes on.
      if (asContacts && (await addContacts(files.map(({ bytes }) => bytes))) === null) return;
      add(added);
      if (!asContacts) return;
      setNote(t('{n} contact(s) ajouté(s) aux identités approuvées et aux destinataires.', { n: added.length }));
      // The list that was read lacks the new contacts. An open panel reads it again at once; a
      // closed one does so when it is next opened.
      setContacts(undefined);
      if (showsContacts) await readContacts();
    });

  /** He keeps all rights: whoever lacks one can't lift the protection. */
  async function addOwn(p12: Uint8Array, password: string) {
    // Two steps: the password opens the file and yields the certificate, which is then read like
    // that of anybody else. If either fails, the lines below don't run, so the list is unchanged
    // and the dialog isn't closed from here.
    const own = await readRecipient(await readOwn(p12, password));
    // Unlike add, this replaces an entry with the same certificate: if he was listed with fewer
    // rights, he moves to the end with all of them.
    onChange(present => [...present.filter(({ der }) => der !== own.der), { ...own, permissions: ALL_PERMISSIONS }]);
    setAsksForOwn(false);
  }

  // One function for changing and removing: flatMap puts the items of next in the former's place,
  // so [changed] swaps him and [] drops him. He is found by identity; if that object has left the
  // list meanwhile, nothing changes.
  const replace = (former: CertificateRecipient, next: readonly CertificateRecipient[]) =>
    onChange(present => present.flatMap(recipient => (recipient === former ? next : recipient)));

  return (
    <>
      {(!reopened || recipients.length > 0) && (
        <p className="hint">
          {t(
            'Seules les personnes choisies pourront ouvrir le document, avec leur certificat (clé privée). Ajoutez aussi votre propre certificat, sinon vous ne pourrez plus ouvrir le document.',
          )}
        </p>
      )}
      {reopened && (
        <p className={recipients.length ? 'trouble' : 'hint'}>
          {recipients.length
            ? t(
                'Ces destinataires remplaceront ceux d’origine : ajoutez toutes les personnes qui doivent encore ouvrir le document, vous compris.',
              )
            : t(
                'Document ouvert avec votre certificat : il sera rechiffré pour ses destinataires d’origine, sauf si vous en choisissez d’autres.',
              )}
        </p>
      )}
      <Row>
        <Button aria-expanded={showsContacts} onClick={toggleContacts}>
          {showsContacts ? t('Masquer les contacts') : t('Contacts approuvés…')}
        </Button>
        <Button onClick={() => addFiles(false)}>{t('Ajouter des certificats… (.cer, .crt, .pem)')}</Button>
        <Button
          title={t('Ajouter un certificat aux identités approuvées (carnet de contacts) et aux destinataires')}
          onClick={() => addFiles(true)}
        >
          {t('Nouveau contact…')}
        </Button>
        <Button
          title={t('Vous pourrez rouvrir le document, avec tous les droits.')}
          onClick={() => setAsksForOwn(true)}
        >
          {t('Ajouter mon certificat…')}
        </Button>
      </Row>
      {showsContacts && (
        <ContactList
          contacts={contacts}
          recipients={recipients}
          onTick={(recipient, isOn) =>
            isOn ? add([recipient]) : onChange(present => present.filter(({ der }) => der !== recipient.der))
          }
        />
      )}
      {note && <p role="status">{note}</p>}
      <Trouble>{trouble}</Trouble>
      {!recipients.length && !reopened && <p className="hint">{t('Aucun destinataire.')}</p>}
      {recipients.length > 0 && (
        <ul className="recipients" aria-label={t('Destinataires')}>
          {recipients.map(recipient => (
            <RecipientEntry
              key={recipient.der}
              recipient={recipient}
              permissions={permissions}
              onChange={changed => replace(recipient, [changed])}
              onRemove={() => replace(recipient, [])}
            />
          ))}
        </ul>
      )}
      {asksForOwn && (
        <CertificateFileDialog
          title={t('Ajouter mon certificat')}
          message={t('Le document s’ouvrira aussi avec ce certificat, et vous y garderez tous les droits.')}
          label={t('Ajouter')}
          busyLabel={t('Lecture…')}
          onSubmit={addOwn}
          onCancel={() => setAsksForOwn(false)}
        />
      )}
    </>
  );
}
