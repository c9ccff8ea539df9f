import './CertificateDetails.css';
import { useEffect, useState } from 'react';
import type { CertificateReport, CertificateTrust } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { shownDay } from './shownDay';

const COPIED_MS = 1500;

const TRUST: Readonly<Record<CertificateTrust, string>> = {
  trusted: t('reconnu par ce poste'),
  unknown: t('autorité inconnue de ce poste'),
  selfSigned: t('certificat auto-signé'),
};

export const trustShown = ({ trust, refused }: CertificateReport) =>
  refused ? t('pas garanti par une autorité reconnue') : TRUST[trust];

/** Pairs of digits, as Windows shows them. */
export const hexGroups = (hex = '') =>
  hex
    .replace(/[^\da-f]/gi, '')
    .toUpperCase()
    .replace(/..(?=.)/g, '$& ');

/** A value that one compares or hands on, with a button that copies it. */
export function Copyable({ value }: { value: string }) {
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    const ending = copies ? setTimeout(() => setCopies(0), COPIED_MS) : undefined;
    return () => clearTimeout(ending);
  }, [copies]);
  const copy = () =>
    navigator.clipboard.writeText(value).then(
      () => setCopies(copies + 1),
      () => undefined, // the value can still be selected
    );
  return (
    <>
      <code className="copyable">{value}</code>{' '}
      <Button kind="plain" className="inline-button" aria-live="polite" onClick={copy}>
        {copies ? t('Copié') : t('Copier')}
      </Button>
    </>
  );
}

interface CertificateIdsProps {
  serialNumber?: string;
  sha1?: string;
  sha256?: string;
}

/** What tells a certificate from any other: its owner can read it out. */
export function CertificateIds({ serialNumber, sha1, sha256 }: CertificateIdsProps) {
  const ids = [
    { term: t('N° de série'), value: serialNumber },
    {
      term: t('Empreinte SHA-1'),
      title: t('Empreinte affichée aussi par Windows (Détails du certificat › Empreinte numérique)'),
      value: sha1,
    },
    { term: t('Empreinte SHA-256'), value: sha256 },
  ].filter(({ value }) => value);
  if (!ids.length) return null;
  return (
    <dl className="facts">
      {ids.map(({ term, title, value }) => (
        <div key={term}>
          <dt title={title}>{term}</dt>
          <dd>
            <Copyable value={hexGroups(value)} />
          </dd>
        </div>
      ))}
    </dl>
  );
}

interface CertificateDetailsProps {
  title: string;
  certificate: CertificateReport;
  onClose(): void;
}

/** All that a report knows of one certificate. */
export function CertificateDetailsDialog({ title, certificate, onClose }: CertificateDetailsProps) {
  const { name, organization, email, issuer, approved, eutl, validFrom, validTo, expired, chain } = certificate;
  return (
    <Dialog title={title} onClose={onClose}>
      <dl className="facts copyable">
        <div>
          <dt>{t('Titulaire')}</dt>
          <dd>
            <strong>{name || '?'}</strong>
            {organization && organization !== name && ` · ${organization}`}
            {email && <p className="hint">{email}</p>}
          </dd>
        </div>
        <div>
          <dt>{t('Émis par')}</dt>
          <dd>
            {issuer || '?'} ({trustShown(certificate)}
            {approved && t(', identité approuvée sur ce poste')})
          </dd>
        </div>
        {eutl && (
          <div>
            <dt>{t('Liste de l’UE')}</dt>
            <dd>{`${eutl.provider} — ${eutl.service} (${eutl.country})`}</dd>
          </div>
        )}
        <div>
          <dt>{t('Validité')}</dt>
          <dd>
            {t('du {from} au {to}', { from: shownDay(validFrom), to: shownDay(validTo) })}
            {expired && (
              <span className="hint">
                {' · '}
                {t('expiré à ce jour')}
              </span>
            )}
          </dd>
        </div>
        {chain.length > 1 && (
          <div>
            <dt>{t('Chaîne')}</dt>
            <dd>{chain.join(' → ')}</dd>
          </div>
        )}
      </dl>
      <CertificateIds {...certificate} />
      <p className="hint">
        {t(
          'Pour vous assurer de l’identité du titulaire, comparez ces empreintes avec celles qu’il vous communique par un autre moyen (téléphone, courrier).',
        )}
      </p>
    </Dialog>
  );
}
