import { useState } from 'react';
import type { SignatureStatus } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import type { DocumentSignature } from '../../../state/signing/signatureReports';
import { useAppWindow } from '../../../window/hooks';
import { ContextMenu } from '../../kit/menus/Menu';
import { CertificateDetailsDialog } from '../certificates/CertificateDetails';
import { SignatureEntry } from './SignatureEntry';
import { menuOf, type ShownCertificate } from './signatureChoices';
import { isDoubtful } from './signatureStatus';

const COUNTS: readonly [SignatureStatus, (count: number) => string][] = [
  ['valid', count => t('{count} valide(s)', { count })],
  ['modified', count => t('{count} valide(s) mais suivie(s) de modifications', { count })],
  ['altered', count => t('{count} dont le document a été changé', { count })],
  ['invalid', count => t('{count} non valide(s)', { count })],
  ['unknown', count => t('{count} non vérifiable(s)', { count })],
];

function summaryOf(reports: readonly DocumentSignature[]) {
  const counts = COUNTS.flatMap(([status, text]) => {
    const count = reports.filter(report => report.status === status).length;
    return count ? text(count) : [];
  });
  const doubtful = reports.filter(isDoubtful).length;
  if (doubtful) counts.push(t('{count} d’identité non garantie', { count: doubtful }));
  return [t('{length} signature(s)', { length: reports.length }), ...counts].join(' · ');
}

interface SignatureListProps {
  reports: readonly DocumentSignature[];
  /** What else must be known of the check. */
  note: string | undefined;
}

/** What is to be said of the signatures, with what can be done about each. */
export function SignatureList({ reports, note }: SignatureListProps) {
  const app = useAppWindow();
  const [menu, setMenu] = useState<{ report: DocumentSignature; x: number; y: number } | null>(null);
  const [shown, setShown] = useState<ShownCertificate | null>(null);
  if (!reports.length) return <p>{t('Ce document ne contient aucune signature numérique.')}</p>;

  return (
    <>
      {note && <p className="signatures-note">{note}</p>}
      <p className="hint">{summaryOf(reports)}</p>
      <ul className="signatures">
        {reports.map((report, index) => (
          <SignatureEntry
            // biome-ignore lint/suspicious/noArrayIndexKey: a report that is made anew keeps its place
            key={index}
            report={report}
            onCertificate={setShown}
            onMenu={(x, y) => setMenu({ report, x, y })}
          />
        ))}
      </ul>
      {menu && (
        <ContextMenu x={menu.x} y={menu.y} items={menuOf(app, menu.report, setShown)} onClose={() => setMenu(null)} />
      )}
      {shown && <CertificateDetailsDialog {...shown} onClose={() => setShown(null)} />}
    </>
  );
}
