/*
 * Connects the signature panel and the signature dialog to the state of the window. Each host
 * reads its part of `signatureReports`, and both hand the same component a shared set of actions,
 * adding what differs: how to change the revocation choice and how to go to a page. The panel host
 * also starts the checks it shows, while the dialog host draws what a command has left in
 * `dialog`.
 */
import { useEffect } from 'react';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document';
import { revocationCheck, signatureReports } from '../../../state/signatureReports';
import { goTo } from '../../../state/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { Trouble } from '../../kit/fields';
import { PanelTitle } from '../../kit/PanelTitle';
import { checkForPanel, fileIds, verifyAgain, verifySignatures } from './checkSignatures';
import { approveIdentity, approveTimestampAuthority, openSignatureOptions, openSignedVersion } from './reportActions';
import { SignaturesPanel } from './SignaturesPanel';

/** Only the file that was opened is checked: whoever has changed it since must know. */
const checkedFile = derive(
  ({ get }) => [get(documentState).pristine, get(documentState).dirty],
  (pristine, dirty) => {
    // No note while the document is as it was opened.
    if (pristine) return undefined;
    // Neither pristine nor dirty means that it was changed and then saved, which is the second
    // text.
    return dirty
      ? t('Ce contrôle porte sur le fichier tel qu’il a été ouvert : vos modifications n’en font pas partie.')
      : t('Ce contrôle porte sur le fichier tel qu’il a été ouvert : celui que vous avez enregistré n’est plus signé.');
  },
);

/** What the panel and the dialog do alike. */
const actionsOf = (app: AppWindow) =>
  ({
    // The promise is dropped on purpose: the outcome arrives through the state, and the view has
    // nothing to wait for.
    onVerifyOne: report => void verifyAgain(app, report),
    onSignedVersion: report => void openSignedVersion(app, report),
    onApprove: report => void approveIdentity(app, report),
    onApproveTimestamp: report => void approveTimestampAuthority(app, report),
    onIdentities: () => app.command('identities'),
    onOptions: () => openSignatureOptions(app),
  }) satisfies Partial<Parameters<typeof SignaturesPanel>[0]>;

export function SignaturesPanelHost() {
  const app = useAppWindow();
  // Joined ids as one text: it stays equal when pages move within a file, and the effect below
  // does not run again.
  const files = useSlice(fileIds);
  const revocation = useSlice(revocationCheck, ({ on }) => on);
  const { panel, trouble } = useSlice(signatureReports);
  const note = useSlice(checkedFile);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other files or another choice give other reports
  useEffect(() => {
    // When a dependency changes or the panel goes, the signal of the old run is aborted.
    // `checkForPanel` looks at it before storing its result, so reports of an earlier choice never
    // replace those of a later one.
    const gone = new AbortController();
    void checkForPanel(app, gone.signal);
    return () => gone.abort();
  }, [app, files, revocation]);

  // `checkForPanel` empties `panel` at its start, so this branch shows during each check as well
  // as after a failed one. An empty list of reports is not caught here and goes on to the panel.
  if (!panel)
    return (
      <section className="signatures-panel" aria-label={t('Signatures')}>
        <PanelTitle>{t('Signatures')}</PanelTitle>
        <div className="signatures-body">
          {trouble ? <Trouble>{trouble}</Trouble> : <p role="status">{t('Vérification des signatures…')}</p>}
        </div>
      </section>
    );
  // Setting the revocation choice is enough here, as the effect depends on it. Pages are counted
  // from 1 in a report and from 0 by `goTo`: page 3 becomes 2.
  return (
    <SignaturesPanel
      asPanel
      reports={panel}
      note={note}
      revocation={revocation}
      onRevocation={on => app.set(revocationCheck, { on })}
      onGoToPage={page => void goTo(app, page - 1)}
      {...actionsOf(app)}
    />
  );
}

/**
 * Shown as long as `dialog` is not null; closing means setting it to null.
 */
export function SignatureReportsHost() {
  const app = useAppWindow();
  const reports = useSlice(signatureReports, ({ dialog }) => dialog);
  const revocation = useSlice(revocationCheck, ({ on }) => on);
  const note = useSlice(checkedFile);
  if (!reports) return null;
  const close = () => app.set(signatureReports, { dialog: null });
  return (
    <SignaturesPanel
      asPanel={false}
      reports={reports}
      note={note}
      revocation={revocation}
      onRevocation={on => {
        // The dialog has no effect that would check again, so it is done by hand. The new choice
        // must be set before `verifySignatures`, which reads it for its options.
        close();
        app.set(revocationCheck, { on });
        void verifySignatures(app);
      }}
      onGoToPage={page => {
        // The dialog gives way first, so that the page can be seen; the panel may stay beside it.
        close();
        void goTo(app, page - 1);
      }}
      {...actionsOf(app)}
      onClose={close}
    />
  );
}
