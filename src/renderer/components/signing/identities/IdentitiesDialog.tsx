/*
 * Gathers what concerns trust on this workstation: European lists, approved identities, a
 * directory search and the user's own certificate. The dialog owns the list of identities and the
 * one message, and lends its sections two ways to work: `tell` reports an outcome, and `changing`
 * also reads the list again. Sections therefore return a sentence, or undefined for nothing to
 * say, and leave failures to be caught here.
 */
import './IdentitiesDialog.css';
import { useEffect, useEffectEvent, useState } from 'react';
import type { ApprovedIdentity } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { DirectorySearch } from './DirectorySearch';
import { EuropeanLists } from './EuropeanLists';
import { IdentityList } from './IdentityList';
import { OwnCertificate } from './OwnCertificate';

/** Does something, and says in the dialog what came of it or why it failed. `meanwhile` is said until then. */
export type Tell = (work: () => Promise<string | undefined>, meanwhile?: string) => Promise<void>;

/** Whom this workstation trusts because its user says so, and what he gives others so that they trust him. */
export function IdentitiesDialog({ onClose }: { onClose(): void }) {
  const { platform } = useAppWindow();
  const { trust } = platform.signing;
  // Undefined means not read yet, an empty array that nobody is approved; `IdentityList` shows a
  // different text for each.
  const [identities, setIdentities] = useState<readonly ApprovedIdentity[]>();
  const [isRoot, setRoot] = useState(false);
  const [message, setMessage] = useState('');

  // A rejected `work` becomes its description, so callers can await this and then reset their own
  // state without a `try`.
  const tell: Tell = async (work, meanwhile = '') => {
    // Without `meanwhile` this empties the message, so that the outcome of an earlier action does
    // not stand while the new one runs.
    setMessage(meanwhile);
    setMessage((await work().catch(error => describeLoadError(error))) ?? '');
  };
  const read = async () => setIdentities(await trust.list());
  // `finally` reads the list after a failure as well, since part of the work may have been done.
  // It hands on the result of `work`, unless the reading itself fails: then that error is what
  // `tell` says. The message appears only once the list is fresh.
  const changing: Tell = work => tell(() => work().finally(read));
  // The first reading goes through `tell` so that its failure is shown; when it succeeds there is
  // nothing to say.
  const open = useEffectEvent(() => tell(async () => void (await read())));
  useEffect(() => void open(), []);

  const add = () =>
    changing(async () => {
      const files = await platform.pickFiles(
        t('Certificats à approuver'),
        [{ name: t('Certificats'), extensions: ['cer', 'crt', 'pem', 'der', 'p7b', 'p7c'] }],
        true,
      );
      const certificates = files.map(({ bytes }) => bytes);
      // No file chosen gives null as well, which ends in silence. Otherwise 3 announces three
      // approved identities, and 0 says that they were all approved before. `isRoot` is the state
      // of the checkbox at the click, and holds for all the files together.
      const added = files.length ? await trust.add(certificates, isRoot) : null;
      if (added === null) return undefined;
      return added ? t('{added} identité(s) approuvée(s).', { added }) : t('Ces certificats étaient déjà approuvés.');
    });

  return (
    <Dialog
      title={t('Identités approuvées')}
      size="medium"
      onClose={onClose}
      aside={
        <p className="copyable" role="status">
          {message}
        </p>
      }
    >
      <Section icon="globe" title={t('Liste de confiance de l’UE (eIDAS)')}>
        <EuropeanLists tell={tell} />
      </Section>
      <Section icon="people" title={t('Identités approuvées')}>
        <p className="hint">
          {t(
            'Une signature faite avec un certificat approuvé est reconnue sur ce poste, même si son autorité n’est pas dans Windows. Une racine approuvée garantit aussi tous les certificats qu’elle a émis.',
          )}
        </p>
        <Row>
          <Button onClick={add}>{t('Ajouter des certificats…')}</Button>
          <Checkbox label={t('comme racines approuvées')} checked={isRoot} onChange={setRoot} />
        </Row>
        <IdentityList identities={identities} tell={tell} changing={changing} />
      </Section>
      <Section icon="search" title={t('Rechercher dans un annuaire (LDAP)')}>
        <DirectorySearch tell={tell} changing={changing} />
      </Section>
      <Section icon="badge" title={t('Mon certificat public')}>
        <OwnCertificate tell={tell} />
      </Section>
    </Dialog>
  );
}
