import { useState } from 'react';
import type { CertificateInfo } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { PASSWORD_KEEP_LABELS } from '../../../state/signing/signatureOptions';
import type { SignChoice } from '../../../state/signing/signChoice';
import { IdentitySelect } from '../../kit/certificates/IdentitySelect';
import type { CertificateFileChoice } from '../../kit/certificates/useCertificateFile';
import { Button } from '../../kit/controls/Button';
import { FileButton } from '../../kit/controls/FileButton';
import { Fold } from '../../kit/controls/Fold';
import { Field, FieldGroup, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { focusedElement } from '../../kit/keys/focus';
import { onEnter } from '../../kit/keys/onEnter';
import { CertificateIds } from '../certificates/CertificateDetails';
import { RefreshCertificates } from '../certificates/RefreshCertificates';
import { shownDay } from '../certificates/shownDay';
import type { SystemCertificates } from '../certificates/useSystemCertificates';
import { SelfSignedDialog } from './SelfSignedDialog';

interface CertificateSectionProps {
  system: SystemCertificates;
  file: CertificateFileChoice;
  source: SignChoice['source'];
  certificate: CertificateInfo | undefined;
  /** The certificate's file is chosen for this once: none is listed, and its password is not kept. */
  plainFile?: boolean;
  onChoose(change: Partial<SignChoice>): void;
}

export function CertificateSection(props: CertificateSectionProps) {
  const { system, file, source, certificate, plainFile, onChoose } = props;
  return (
    <Section icon="badge" title={t('Certificat')}>
      {system.list !== null && (
        <RadioGroup<SignChoice['source']>
          label={t('Origine du certificat')}
          value={source}
          options={[
            {
              value: 'windows',
              label: t('Clé USB, carte à puce ou certificat installé'),
              title: t(
                'Certificat présenté par Windows : clé USB, carte à puce ou certificat installé sur le poste. Le code PIN est demandé par Windows.',
              ),
            },
            { value: 'file', label: t('Fichier .pfx ou .p12') },
          ]}
          onChange={source => onChoose({ source })}
        />
      )}
      {source === 'windows' ? (
        <SystemCertificate system={system} certificate={certificate} onChoose={onChoose} />
      ) : plainFile ? (
        <PlainFile choice={file} />
      ) : (
        <FileCertificate choice={file} />
      )}
      {!certificate && !plainFile && (source === 'file' || (!system.listing && !system.list?.length)) && (
        <NoCertificate choice={file} system={system} onCreated={() => onChoose({ source: 'file' })} />
      )}
      {certificate && <CertificateBox {...certificate} />}
    </Section>
  );
}

function SystemCertificate({
  system,
  certificate,
  onChoose,
}: Pick<CertificateSectionProps, 'system' | 'certificate' | 'onChoose'>) {
  const { listing, trouble } = system;
  const list = system.list ?? [];
  const none = listing ? t('Lecture des certificats…') : t('Aucun certificat de signature trouvé');
  const options = list.map(({ thumbprint, name, issuer, validTo }) => ({
    value: thumbprint,
    label: t('{name} — {issuer} — jusqu’au {day}', { name, issuer, day: shownDay(validTo) }),
  }));
  return (
    <>
      <Row className="signature-line">
        <Select
          aria-label={t('Certificat de Windows')}
          disabled={!list.length}
          value={certificate?.thumbprint}
          options={list.length ? options : [{ value: undefined, label: none }]}
          onChange={thumbprint => onChoose({ thumbprint })}
        />
        <RefreshCertificates {...system} />
      </Row>
      {!listing && !trouble && !certificate && (
        <p className="hint">
          {list.length
            ? t(
                'Le certificat prévu n’est pas là : branchez sa clé ou insérez sa carte, puis cliquez sur Actualiser. Vous pouvez aussi en choisir un autre.',
              )
            : t(
                'Branchez votre clé USB ou insérez votre carte à puce, puis cliquez sur Actualiser. Sans support, choisissez un fichier .pfx.',
              )}
        </p>
      )}
    </>
  );
}

/** The password is all that is missing; but the file may come while the user already types elsewhere. */
function focusUnlessTyping(input: HTMLInputElement | null) {
  if (!focusedElement()?.matches('input[type="text"], textarea')) input?.focus();
}

function FilePassword({ choice }: { choice: CertificateFileChoice }) {
  const { chosen: file } = choice;
  return (
    file && (
      <Field label={t('Mot de passe du certificat')}>
        <input
          key={file.location ?? file.name}
          type="password"
          autoComplete="off"
          ref={file.certificate ? undefined : focusUnlessTyping}
          value={file.password}
          onChange={({ target }) => choice.setPassword(target.value)}
          // What is then known of it makes the dialog taller. The button that signs, which asks itself, must not move away.
          onBlur={({ relatedTarget }) => file.password && !relatedTarget?.closest('.dialog-footer') && choice.check()}
          onKeyDown={onEnter(() => void choice.check())}
        />
      </Field>
    )
  );
}

const PlainFile = ({ choice }: { choice: CertificateFileChoice }) => (
  <>
    <FieldGroup label={t('Fichier du certificat')}>
      <FileButton
        accept=".pfx,.p12"
        label={t('Choisir le fichier…')}
        onFile={({ name, bytes }) => choice.takeFile({ name, bytes })}
      />
      <span className="hint">{choice.chosen?.name ?? t('Aucun fichier choisi')}</span>
    </FieldGroup>
    <FilePassword choice={choice} />
  </>
);

function FileCertificate({ choice }: { choice: CertificateFileChoice }) {
  const { chosen: file, keep, said } = choice;
  return (
    <>
      <Field label={t('Identité (fichier .pfx)')}>
        <IdentitySelect choice={choice} />
      </Field>
      <Button onClick={choice.pickFile}>{t('Autre fichier…')}</Button>
      <FilePassword choice={choice} />
      {file?.location !== undefined && (
        <Fold title={t('Options')}>
          <Field label={t('Garder le mot de passe')}>
            <Select
              value={keep}
              options={PASSWORD_KEEP_LABELS.map(([value, label]) => ({ value, label }))}
              onChange={choice.changeKeep}
            />
          </Field>
          <Row>
            <Button onClick={choice.disconnect}>{t('Se déconnecter')}</Button>
            <Button onClick={choice.changePassword}>{t('Changer le mot de passe…')}</Button>
            <Button onClick={choice.forget}>{t('Retirer de la liste')}</Button>
          </Row>
        </Fold>
      )}
      {said && <p role="status">{said}</p>}
    </>
  );
}

interface NoCertificateProps {
  choice: CertificateFileChoice;
  system: SystemCertificates;
  onCreated(): void;
}

function NoCertificate({ choice, system, onCreated }: NoCertificateProps) {
  const [creating, setCreating] = useState(false);
  return (
    <>
      <Row>
        <span className="hint">{t('Pas de certificat ?')}</span>
        <Button onClick={() => setCreating(true)}>{t('Créer un certificat auto-signé…')}</Button>
      </Row>
      {creating && (
        <SelfSignedDialog
          hasStore={!!system.list}
          onCreated={(created, password) => {
            setCreating(false);
            choice.takeFile(created, password);
            void choice.check();
            if (system.list) void system.refresh();
            onCreated();
          }}
          onCancel={() => setCreating(false)}
        />
      )}
    </>
  );
}

function CertificateBox(certificate: CertificateInfo) {
  const { name, email, issuer, validFrom, validTo, selfSigned } = certificate;
  return (
    <div className="signature-certificate">
      <p>
        <strong>{name}</strong>
        {email && ` <${email}>`}
      </p>
      <p className="hint">
        {t('Émis par {issuer} · valide du {from} au {to}', {
          issuer,
          from: shownDay(validFrom),
          to: shownDay(validTo),
        })}
      </p>
      <details>
        <summary>{t('Numéro de série et empreintes')}</summary>
        <CertificateIds {...certificate} />
      </details>
      {selfSigned && (
        <p className="hint">
          {t(
            'Certificat auto-signé : la signature sera intacte, mais les autres lecteurs PDF l’afficheront comme non approuvée tant que ce certificat n’y est pas approuvé.',
          )}
        </p>
      )}
    </div>
  );
}
