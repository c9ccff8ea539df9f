import type { PrintSignature } from '../../../core/printProfiles/printProfile';
import { fileName } from '../../../shared/fileName';
import { Button } from '../../components/kit/controls/Button';
import { Checkbox, Field, Row, Select, Trouble } from '../../components/kit/controls/fields';
import { Section } from '../../components/kit/dialogs/Section';
import { RefreshCertificates } from '../../components/signing/certificates/RefreshCertificates';
import { useSystemCertificates } from '../../components/signing/certificates/useSystemCertificates';
import { t } from '../../i18n';
import { CertificatePassword } from './CertificatePassword';
import type { AskingPartProps } from './formPart';
import { MissingFile } from './MissingFile';
import { pickCertificate } from './pickFiles';

type Certificate = PrintSignature['certificate'];

const NEW_SIGNATURE = { reason: '', location: '', timestamp: true };

/** An invisible signature on each PDF. */
export function SignatureSection({ profile, change, attempt }: AskingPartProps) {
  const { signature, security, standard } = profile;
  const system = useSystemCertificates();
  const { list, listing } = system;
  const certificates = (list ?? []).flatMap(({ thumbprint, name, issuer }) =>
    thumbprint ? { thumbprint, name, label: issuer && issuer !== name ? `${name} (${issuer})` : name } : [],
  );
  const certificate = signature?.certificate;
  const changeSignature = (changed: Partial<PrintSignature>) =>
    signature && change({ signature: { ...signature, ...changed } });
  const signWith = (certificate: Certificate) => change({ signature: { ...NEW_SIGNATURE, ...signature, certificate } });

  const chooseFile = () =>
    attempt(async () => {
      const path = await pickCertificate();
      if (path) signWith({ kind: 'file', path, password: '', name: fileName(path) });
    });
  function choose(id: string | null) {
    if (id === null) return change({ signature: null });
    const chosen = certificates.find(({ thumbprint }) => thumbprint === id);
    if (chosen) signWith({ kind: 'windows', thumbprint: chosen.thumbprint, name: chosen.name });
  }
  const isGone =
    certificate?.kind === 'windows' && !certificates.some(({ thumbprint }) => thumbprint === certificate.thumbprint);

  return (
    <Section icon="badge" title={t('Signature numérique')}>
      <Row>
        <Select
          className="profile-choice"
          aria-label={t('Certificat')}
          value={certificate ? idOf(certificate) : null}
          options={[
            { value: null, label: t('Aucune signature') },
            ...certificates.map(({ thumbprint, label }) => ({ value: thumbprint, label })),
            ...(isGone
              ? [{ value: idOf(certificate), label: certificate.name + (listing ? '' : t(' (non trouvé)')) }]
              : []),
            ...(certificate?.kind === 'file'
              ? [{ value: idOf(certificate), label: `${t('Fichier :')} ${fileName(certificate.path)}` }]
              : []),
          ]}
          onChange={choose}
        />
        <RefreshCertificates {...system} />
        <Button onClick={chooseFile}>{t('Fichier .pfx…')}</Button>
      </Row>
      {listing && <p className="hint">{t('Lecture des certificats de Windows…')}</p>}
      {signature && (
        <>
          {certificate?.kind === 'file' && (
            <>
              <MissingFile path={certificate.path} />
              <CertificatePassword
                key={certificate.path}
                value={certificate.password}
                onChange={password => changeSignature({ certificate: { ...certificate, password } })}
              />
            </>
          )}
          <Row>
            <Field label={t('Motif')}>
              <input
                type="text"
                placeholder={t('Je suis l’auteur de ce document')}
                value={signature.reason}
                onChange={({ target }) => changeSignature({ reason: target.value })}
              />
            </Field>
            <Field label={t('Lieu')}>
              <input
                type="text"
                value={signature.location}
                onChange={({ target }) => changeSignature({ location: target.value })}
              />
            </Field>
          </Row>
          <Checkbox
            label={t('Horodater la signature (autorité d’horodatage en ligne)')}
            checked={signature.timestamp}
            onChange={timestamp => changeSignature({ timestamp })}
          />
          <Trouble>
            {security &&
              standard === 'none' &&
              t('Un PDF protégé par mot de passe ne peut pas être signé : la signature ne sera pas apposée.')}
          </Trouble>
          <p className="hint">
            {t(
              'Signature invisible, apposée en dernier. Un certificat sur clé USB ou carte à puce peut demander son code PIN.',
            )}
          </p>
        </>
      )}
    </Section>
  );
}

const idOf = (certificate: Certificate) => (certificate.kind === 'windows' ? certificate.thumbprint : certificate.path);
