import { type ReactNode, useId } from 'react';
import type { RevocationReport, SignatureStatus } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import { Icon, type IconName } from '../../../icons/Icon';
import type { DocumentSignature } from '../../../state/signing/signatureReports';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { shownDate } from '../../kit/shownDate';
import { trustShown } from '../certificates/CertificateDetails';
import { shownDay } from '../certificates/shownDay';
import { authorityName } from './reportActions';
import { choicesOf, type ShownCertificate } from './signatureChoices';
import { isDoubtful, STATUS } from './signatureStatus';

const SIGNS: Readonly<Record<SignatureStatus, IconName>> = {
  valid: 'check',
  modified: 'warning',
  altered: 'warning',
  invalid: 'dismiss',
  unknown: 'question',
};

const REVOCATION: Readonly<Record<RevocationReport['status'], string>> = {
  good: t('non révoqué'),
  revoked: t('révoqué'),
  unknown: t('état inconnu'),
  error: t('non vérifiée'),
};

interface SignatureEntryProps {
  report: DocumentSignature;
  onCertificate(shown: ShownCertificate): void;
  onMenu(x: number, y: number): void;
}

/** One signature: first what is to be thought of it, then who signed when, and at last what specialists ask for. */
export function SignatureEntry({ report, onCertificate, onMenu }: SignatureEntryProps) {
  const { status, certificate, messages, kind } = report;
  const choices = choicesOf(useAppWindow(), report);
  const doubtful = isDoubtful(report);
  const nameId = useId();
  const who = certificate?.name || t('Signataire inconnu');
  const organization = certificate?.organization;
  return (
    <li
      className={`signature signature-${doubtful ? 'doubtful' : status}`}
      // Otherwise a screen reader takes the tooltip for the entry's name.
      aria-labelledby={nameId}
      title={t('Clic droit : vérifier cette signature, voir ses certificats')}
      onContextMenu={click => {
        click.preventDefault();
        click.stopPropagation();
        onMenu(click.clientX, click.clientY);
      }}
    >
      <div className="signature-heading">
        <span className="signature-sign">
          <Icon name={doubtful ? 'warning' : SIGNS[status]} />
        </span>
        <div>
          <h3 id={nameId}>
            {kind === 'timestamp' ? t('Horodatage — {who}', { who }) : who}
            {organization && organization !== certificate.name && <span className="hint"> · {organization}</span>}
          </h3>
          <p className="signature-verdict">{STATUS[status]}</p>
          {doubtful && <p className="signature-verdict">{t('Identité non garantie')}</p>}
        </div>
      </div>
      {messages.length > 0 && (
        <ul className="signature-messages">
          {messages.map(message => (
            <li key={message}>{message}</li>
          ))}
        </ul>
      )}
      {doubtful && choices.approve && kind === 'signature' && (
        <p>
          {t(
            'Pour être sûr de qui a signé, appelez cette personne à un numéro que vous connaissez, puis approuvez son identité.',
          )}
        </p>
      )}
      <SignatureFacts report={report} {...choices} onCertificate={onCertificate} />
      <Row className="signature-actions">
        {choices.goToPage && (
          <Button title={t('Afficher la page de la signature')} onClick={choices.goToPage}>
            {t('Page')} {report.page}
          </Button>
        )}
        {choices.openSignedVersion && (
          <Button
            title={t('Ouvrir le document tel qu’il était au moment de cette signature')}
            onClick={choices.openSignedVersion}
          >
            {t('Version signée')}
          </Button>
        )}
        {choices.showChanges && (
          <Button
            title={t('Liste de ce qui a changé depuis cette signature (texte, commentaires, champs, pages)')}
            onClick={choices.showChanges}
          >
            {t('Changements depuis')}
          </Button>
        )}
        {choices.approve && (
          <Button title={t('Faire confiance à ce certificat pour les signatures suivantes')} onClick={choices.approve}>
            {t('Approuver cette identité')}
          </Button>
        )}
      </Row>
      <TechnicalFacts report={report} signer={choices.signer} onCertificate={onCertificate} />
    </li>
  );
}

/** Without a value it is not there. */
const Fact = ({ term, children }: { term: string; children: ReactNode }) =>
  children ? (
    <div>
      <dt>{term}</dt>
      <dd>{children}</dd>
    </div>
  ) : null;

interface FactsProps extends Pick<SignatureEntryProps, 'report' | 'onCertificate'> {
  authority: ShownCertificate | null;
  approveAuthority: (() => void) | undefined;
}

function SignatureFacts({ report, authority, approveAuthority, onCertificate }: FactsProps) {
  const { field, page, signedAt, timestamped, reason, location, contactInfo, certificate } = report;
  return (
    <dl className="facts copyable">
      <Fact term={t('Champ')}>
        {field}
        {page === null ? t(' (invisible)') : t(' (page {page})', { page })}
      </Fact>
      {signedAt && (
        <Fact term={t('Date')}>
          {shownDate(signedAt, 'long') ?? '?'}{' '}
          {timestamped ? t('(horodatage d’une autorité de temps)') : t('(heure du poste du signataire)')}
          {authority && (
            <p className="hint">
              {t('Autorité d’horodatage : {name}', { name: authorityName(authority.certificate) || '?' })}
              {authorityTrust(authority)}{' '}
              <Button kind="plain" className="inline-button" onClick={() => onCertificate(authority)}>
                {t('Certificat…')}
              </Button>{' '}
              {approveAuthority && (
                <Button
                  kind="plain"
                  className="inline-button"
                  title={t('Faire confiance à cette autorité d’horodatage pour les signatures suivantes')}
                  onClick={approveAuthority}
                >
                  {t('Approuver cette autorité')}
                </Button>
              )}
            </p>
          )}
        </Fact>
      )}
      <Fact term={t('Motif')}>{reason}</Fact>
      <Fact term={t('Lieu')}>{location}</Fact>
      <Fact term={t('Contact')}>{certificate?.email || contactInfo}</Fact>
    </dl>
  );
}

function authorityTrust({ certificate: { eutl, trust } }: ShownCertificate) {
  if (eutl) return t(' (qualifiée, liste de l’UE)');
  return trust === 'trusted' ? t(' (reconnue par ce poste)') : t(' (inconnue de ce poste)');
}

interface TechnicalFactsProps extends Pick<SignatureEntryProps, 'report' | 'onCertificate'> {
  signer: ShownCertificate | null;
}

function TechnicalFacts({ report, signer, onCertificate }: TechnicalFactsProps) {
  const { certificate, revocation, ltv } = report;
  return (
    <details>
      <summary>{t('Certificat et détails techniques')}</summary>
      <dl className="facts copyable">
        {certificate && signer && (
          <Fact term={t('Certificat')}>
            {t('émis par {issuer} ({trust}), valide du {from} au {to}', {
              issuer: certificate.issuer || '?',
              trust: trustShown(certificate),
              from: shownDay(certificate.validFrom),
              to: shownDay(certificate.validTo),
            })}
            {certificate.chain.length > 1 && (
              <p className="hint">{t('Chaîne : {names}', { names: certificate.chain.join(' → ') })}</p>
            )}
            <p>
              <Button kind="plain" className="inline-button" onClick={() => onCertificate(signer)}>
                {t('N° de série et empreintes…')}
              </Button>
            </p>
          </Fact>
        )}
        {revocation && (
          <Fact term={t('Révocation')}>
            {REVOCATION[revocation.status]}
            {revocation.source && ` (${revocation.source === 'OCSP' ? t('répondeur OCSP') : t('liste de révocation')})`}
            {revocation.detail && <p className="hint">{revocation.detail}</p>}
          </Fact>
        )}
        <Fact term={t('Long terme')}>
          {ltv && t('Informations de validation enregistrées dans le document (LTV).')}
        </Fact>
        <Fact term={t('Technique')}>
          <span className="hint">{technique(report)}</span>
        </Fact>
      </dl>
    </details>
  );
}

function technique({ subFilter, digestAlgorithm, integrity, signatureValid, laterRevisions }: DocumentSignature) {
  return [
    subFilter || t('format inconnu'),
    digestAlgorithm,
    t('empreinte {x}', { x: integrity ? t('conforme') : t('différente') }),
    t('signature {x2}', { x2: signatureValid ? t('correcte') : t('incorrecte') }),
    laterRevisions > 0 && t('{laterRevisions} révision(s) ajoutée(s) après', { laterRevisions }),
  ]
    .filter(Boolean)
    .join(' · ');
}
