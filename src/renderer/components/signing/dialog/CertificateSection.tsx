import { useState } from 'react';
import type { CertificateInfo } from '../../../../core/signing/request';
import { fileName } from '../../../../shared/fileName';
import { locale, t } from '../../../i18n';
import { PASSWORD_KEEP_LABELS } from '../../../state/signatureOptions';
import type { SignChoice } from '../../../state/signChoice';
import { Button } from '../../kit/Button';
import { Field, RadioGroup, Row, Select } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { Section } from '../../kit/Section';
import { CertificateIds } from '../report/CertificateDetails';
import { SelfSignedDialog } from './SelfSignedDialog';
import type { Certificates } from './useCertificates';

const day = (date: string) => new Date(date).toLocaleDateString(locale);

interface CertificateSectionProps {
  certificates: Certificates;
  source: SignChoice['source'];
  certificate: CertificateInfo | undefined;
  onChoose(change: Partial<SignChoice>): void;
}

export function CertificateSection({ certificates, source, certificate, onChoose }: CertificateSectionProps) {
  const { store, listing, said } = certificates;
  return (
    <Section title={t('Certificat')}>
      {store !== null && (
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
        <SystemCertificates certificates={certificates} certificate={certificate} onChoose={onChoose} />
      ) : (
        <FileCertificate certificates={certificates} />
      )}
      {(source === 'file' || (!listing && !store?.length)) && (
        <NoCertificate certificates={certificates} onCreated={() => onChoose({ source: 'file' })} />
      )}
      {said && <p role="status">{said}</p>}
      {certificate && <CertificateBox {...certificate} />}
    </Section>
  );
}

function SystemCertificates({ certificates, certificate, onChoose }: Omit<CertificateSectionProps, 'source'>) {
  const { store, listing, refresh, trouble } = certificates;
  const list = store ?? [];
  const none = listing ? t('Lecture des certificats…') : t('Aucun certificat de signature trouvé');
  const options = list.map(({ thumbprint, name, issuer, validTo }) => ({
    value: thumbprint,
    label: t('{name} — {issuer} — jusqu’au {day}', { name, issuer, day: day(validTo) }),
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
        <Button
          title={t('Relire les certificats après avoir branché la clé ou inséré la carte')}
          disabled={listing}
          onClick={refresh}
        >
          {t('Actualiser')}
        </Button>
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

function FileCertificate({ certificates }: { certificates: Certificates }) {
  const { file, identities, keep } = certificates;
  const listed = identities.find(({ location }) => location.toLowerCase() === file?.location?.toLowerCase());
  const options = [
    ...(listed ? [] : [{ value: undefined, label: file?.name ?? t('Aucun fichier choisi') }]),
    ...identities.map(({ location, name }) => ({ value: location, label: `${name} — ${fileName(location)}` })),
  ];
  return (
    <>
      <Field label={t('Identité (fichier .pfx)')}>
        <Select
          title={file?.location}
          value={listed?.location}
          options={options}
          onChange={location => location !== undefined && certificates.takeIdentity(location)}
        />
      </Field>
      <Row>
        <Button onClick={certificates.pickFile}>{t('Autre fichier…')}</Button>
        {file?.location !== undefined && (
          <>
            <Button onClick={certificates.disconnect}>{t('Se déconnecter')}</Button>
            <Button onClick={certificates.changePassword}>{t('Changer le mot de passe…')}</Button>
            <Button onClick={certificates.forget}>{t('Retirer de la liste')}</Button>
          </>
        )}
      </Row>
      {file && (
        <Field label={t('Mot de passe du certificat')}>
          <input
            key={file.location ?? file.name}
            type="password"
            autoComplete="off"
            // biome-ignore lint/a11y/noAutofocus: it is all that is missing
            autoFocus={!file.certificate}
            value={file.password}
            onChange={({ target }) => certificates.setPassword(target.value)}
            onBlur={() => file.password && certificates.check()}
            onKeyDown={onEnter(() => void certificates.check())}
          />
        </Field>
      )}
      <Field label={t('Garder le mot de passe')}>
        <Select
          value={keep}
          options={PASSWORD_KEEP_LABELS.map(([value, label]) => ({ value, label }))}
          onChange={certificates.changeKeep}
        />
      </Field>
    </>
  );
}

function NoCertificate({ certificates, onCreated }: { certificates: Certificates; onCreated(): void }) {
  const [creating, setCreating] = useState(false);
  return (
    <>
      <Row>
        <span className="hint">{t('Pas de certificat ?')}</span>
        <Button onClick={() => setCreating(true)}>{t('Créer un certificat auto-signé…')}</Button>
      </Row>
      {creating && (
        <SelfSignedDialog
          hasStore={!!certificates.store}
          onCreated={(created, password) => {
            setCreating(false);
            certificates.takeFile(created, password);
            void certificates.check();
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
        {t('Émis par {issuer} · valide du {from} au {to}', { issuer, from: day(validFrom), to: day(validTo) })}
      </p>
      <details>
        <summary>{t('Numéro de série et empreintes')}</summary>
        <CertificateIds {...certificate} />
      </details>
      {selfSigned && (
        <p className="hint">
          {t(
            'Certificat auto-signé : la signature sera intacte, mais les autres lecteurs PDF l’afficheront comme non approuvée tant que ce certificat n’y est pas déclaré de confiance.',
          )}
        </p>
      )}
    </div>
  );
}
