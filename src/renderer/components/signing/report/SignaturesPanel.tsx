/*
 * Draws the signature reports it is given, with a note, a count by status and the controls, either
 * as a side panel or as a dialog. Checks and approvals are handed back to the caller through
 * callbacks. What it keeps itself is passing: which entry has its context menu open, and which
 * certificate is shown. Entries and menu both lead to the same certificate dialog by way of
 * `setShown`.
 */
import './SignaturesPanel.css';
import { useState } from 'react';
import type { SignatureStatus } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import type { DocumentSignature } from '../../../state/signatureReports';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Checkbox } from '../../kit/fields';
import { ContextMenu } from '../../kit/Menu';
import { PanelTitle } from '../../kit/PanelTitle';
import { CertificateDetailsDialog } from '../certificates/CertificateDetails';
import { SignatureEntry } from './SignatureEntry';
import { menuOf, type ShownCertificate, type SignatureActions } from './signatureChoices';

/**
 * The optional callbacks also decide what is drawn: without `onRevocation`, `onOptions` or
 * `onIdentities` the control for it is left out.
 */
interface SignaturesPanelProps extends SignatureActions {
  reports: readonly DocumentSignature[];
  /** A side panel, and no dialog. */
  asPanel: boolean;
  /** What else must be known of the check. */
  note?: string | undefined;
  /**
   * Read by the checkbox alone, so it has no effect when `onRevocation` is missing.
   */
  revocation: boolean;
  onRevocation?(on: boolean): void;
  onIdentities?(): void;
  onOptions?(): void;
  onClose?(): void;
}

/**
 * The order here is the order in the summary, whatever the order of the reports.
 */
const COUNTS: readonly [SignatureStatus, (count: number) => string][] = [
  ['valid', count => t('{count} valide(s)', { count })],
  ['modified', count => t('{count} valide(s) mais suivie(s) de modifications', { count })],
  ['invalid', count => t('{count} non valide(s)', { count })],
  ['unknown', count => t('{count} non vérifiable(s)', { count })],
];

/**
 * A status that no report has is left out, since `flatMap` drops the empty array. Two valid
 * signatures and an invalid one give « 3 signature(s) · 2 valide(s) · 1 non valide(s) ».
 */
function summaryOf(reports: readonly DocumentSignature[]) {
  const counts = COUNTS.flatMap(([status, text]) => {
    const count = reports.filter(report => report.status === status).length;
    return count ? text(count) : [];
  });
  return [t('{length} signature(s)', { length: reports.length }), ...counts].join(' · ');
}

/** What is to be said of the signatures, in a panel or a dialog. It decides nothing: its caller does what is asked. */
export function SignaturesPanel(panel: SignaturesPanelProps) {
  // What is not taken out by name here stays in `actions` and goes on to the entries and to the
  // menu. A new prop that is no action must be named here, or it is passed on as well.
  const { reports, asPanel, note, revocation, onRevocation, onIdentities, onOptions, onClose, ...actions } = panel;
  // The menu keeps the report it was opened on along with the place of the click, so its choices
  // need no look-up in the list.
  const [menu, setMenu] = useState<{ report: DocumentSignature; x: number; y: number } | null>(null);
  const [shown, setShown] = useState<ShownCertificate | null>(null);

  // An empty list is a result too: it says that the document has no signature, and drops the note
  // and the summary.
  const content = reports.length ? (
    <>
      {note && <p className="signatures-note">{note}</p>}
      <p className="hint">{summaryOf(reports)}</p>
      <ul className="signatures">
        {reports.map((report, index) => (
          <SignatureEntry
            // biome-ignore lint/suspicious/noArrayIndexKey: a report that is made anew keeps its place
            key={index}
            report={report}
            {...actions}
            onCertificate={setShown}
            onMenu={(x, y) => setMenu({ report, x, y })}
          />
        ))}
      </ul>
    </>
  ) : (
    <p>{t('Ce document ne contient aucune signature numérique.')}</p>
  );

  // The same controls serve both forms. The spacer and the closing button are for the dialog; the
  // panel has no button for closing among them.
  const controls = (
    <>
      {onRevocation && (
        <Checkbox
          label={t('Contrôler la révocation en ligne (OCSP, CRL)')}
          title={t(
            'Seuls le numéro du certificat et l’empreinte de son autorité partent sur le réseau, jamais le document.',
          )}
          checked={revocation}
          onChange={onRevocation}
        />
      )}
      {!asPanel && <span className="spacer" />}
      {onOptions && (
        <Button
          title={t(
            'Fichier › Options › Signatures numériques : motifs, contact, date de contrôle, serveurs d’horodatage',
          )}
          onClick={onOptions}
        >
          {t('Options…')}
        </Button>
      )}
      {onIdentities && <Button onClick={onIdentities}>{t('Identités approuvées…')}</Button>}
      {!asPanel && (
        <Button kind="primary" onClick={onClose}>
          {t('Fermer')}
        </Button>
      )}
    </>
  );

  // Menu and certificate stand beside the dialog and not within its content. Both can be present
  // at once, as each has its own state.
  const over = (
    <>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={menuOf(menu.report, actions, setShown)}
          onClose={() => setMenu(null)}
        />
      )}
      {shown && <CertificateDetailsDialog {...shown} onClose={() => setShown(null)} />}
    </>
  );

  // `over` is placed in both branches; left out of one, the menu and the certificate would open
  // there without being seen.
  return asPanel ? (
    <section className="signatures-panel" aria-label={t('Signatures')}>
      <PanelTitle>{t('Signatures')}</PanelTitle>
      <div className="signatures-body">{content}</div>
      <footer>{controls}</footer>
      {over}
    </section>
  ) : (
    <>
      <Dialog
        className="signatures-dialog"
        title={t('Signatures numériques')}
        footer={controls}
        onClose={() => onClose?.()}
      >
        {content}
      </Dialog>
      {over}
    </>
  );
}
