/*
 * Lists the approved identities and lets the user make each one a root, export it, mail it or
 * remove it. It keeps no copy of the list: what alters an identity goes through `changing`, after
 * which the parent reads the list and passes it down again. Exporting and mailing alter nothing
 * here and use `tell`.
 */
import { useId } from 'react';
import { latin1Bytes } from '../../../../core/pdf/strings';
import type { ApprovedIdentity } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { askConfirm } from '../../kit/dialogs/prompts';
import { shownDay } from '../certificates/shownDay';
import { exportCertificate, mailCertificate } from './handOn';
import type { Tell } from './IdentitiesDialog';

/**
 * Both ways to work come from the dialog, so that what happens in a row is said in its single
 * message line.
 */
interface IdentityListProps {
  /** Undefined until they are read. */
  identities: readonly ApprovedIdentity[] | undefined;
  tell: Tell;
  /** For work after which the list is another. */
  changing: Tell;
}

export function IdentityList({ identities, tell, changing }: IdentityListProps) {
  // Must come before the test for an empty list: nobody approved is a result, and saying so before
  // the reading is over would mislead.
  if (!identities) return <p>{t('Lecture…')}</p>;
  if (!identities.length)
    return (
      <p>
        {t(
          'Aucune identité approuvée. Ajoutez le certificat (.cer, .p7b) d’un correspondant, ou approuvez-le depuis Vérifier les signatures.',
        )}
      </p>
    );
  return (
    <ul className="identities">
      {identities.map(identity => (
        <Identity key={identity.fingerprint} identity={identity} tell={tell} changing={changing} />
      ))}
    </ul>
  );
}

interface IdentityProps extends Pick<IdentityListProps, 'tell' | 'changing'> {
  identity: ApprovedIdentity;
}

function Identity({ identity, tell, changing }: IdentityProps) {
  // `root` goes straight to the checkbox, without a state of its own: the tick moves once
  // `setRoot` is done and the list read again, and a failed change leaves it as it was. The
  // organisation is shown only when it says more than the name.
  const { name, organization, issuer, validTo, serialNumber, fingerprint, root, der } = identity;
  const app = useAppWindow();
  const { platform } = app;
  const { trust } = platform.signing;
  // The buttons and the checkbox bear the same words in each row; this id ties them to the name,
  // so that a screen reader can tell whose they are.
  const nameId = useId();
  // `atob` gives a string with one character for each byte, 0 to 255, which `latin1Bytes` turns
  // into the bytes of the certificate. Exporting and mailing share the result.
  const certificate = { name, der: latin1Bytes(atob(der)) };

  const remove = () =>
    changing(async () => {
      // Asked inside `changing`, so a refusal also ends there: nothing is removed, no message is
      // left, and the list is merely read once more.
      const isSure = await askConfirm({
        title: t('Retirer l’identité'),
        message: t('Retirer « {name} » des identités approuvées ?', { name }),
        confirm: t('Retirer'),
      });
      // Removed by fingerprint, because two certificates can bear the same name.
      if (isSure) await trust.remove(fingerprint);
      return undefined;
    });

  return (
    <li>
      <div className="copyable">
        <p>
          <strong id={nameId}>{name}</strong>
          {organization && organization !== name && ` · ${organization}`}
        </p>
        <p className="hint">
          {t('émis par {issuer}, valide jusqu’au {date} · n° {serialNumber}', {
            issuer: issuer || '?',
            date: shownDay(validTo),
            serialNumber,
          })}
        </p>
        <p className="hint">
          {t('empreinte SHA-256 :')} <code>{fingerprint}</code>
        </p>
      </div>
      <Checkbox
        label={t('racine')}
        title={t('Racine approuvée : garantit aussi les certificats émis par celui-ci')}
        aria-describedby={nameId}
        checked={root}
        onChange={on => void changing(async () => void (await trust.setRoot(fingerprint, on)))}
      />
      <Button
        title={t('Enregistrer ce certificat public dans un fichier .cer')}
        aria-describedby={nameId}
        onClick={() =>
          tell(async () => {
            const saved = await exportCertificate(app, certificate, t('Certificat'));
            // When `saved` is empty or undefined it is returned as it is, and the message line
            // stays empty instead of announcing a file.
            return saved && t('Certificat de {name} enregistré : {saved}.', { name, saved });
          })
        }
      >
        {t('Exporter…')}
      </Button>
      <Button
        title={t('Joindre ce certificat public (.cer) à un message')}
        aria-describedby={nameId}
        onClick={() =>
          tell(() =>
            mailCertificate(platform, certificate, {
              ofContact: true,
              sent: t('Certificat de {name} remis à votre messagerie.', { name }),
            }),
          )
        }
      >
        {t('E-mail…')}
      </Button>
      <Button aria-describedby={nameId} onClick={remove}>
        {t('Retirer')}
      </Button>
    </li>
  );
}
