/*
 * Shows the results of signature checks twice over, in a side panel and in a dialog, which share
 * the list, the note on what was checked and the controls. Both read the slice `signatureReports`:
 * the panel starts its own checks and shows its `panel` part, while the dialog waits until a
 * command has filled `dialog`. That is why a change of the revocation choice takes a different
 * path in each of them.
 */
import './SignatureViews.css';
import { useEffect } from 'react';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { revocationCheck, signatureReports } from '../../../state/signing/signatureReports';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { PanelTitle } from '../../kit/PanelTitle';
import { checkForPanel, fileIds, verifySignatures } from './checkSignatures';
import { closeReports, openSignatureOptions } from './reportActions';
import { SignatureList } from './SignatureList';

/** Only the stored file is checked: whoever has changed the document since must know. */
const checkedFile = derive(
  ({ get }) => [get(documentState).pristine, get(documentState).dirty, get(documentState).sources],
  (pristine, dirty, sources) => {
    // Nothing was changed since the opening, so file and document agree and no note is needed.
    if (pristine) return undefined;
    // Unsaved changes are told of first; the signatures left in the sources matter only after a
    // save.
    if (dirty) return t('Ce contrôle porte sur le fichier : vos modifications n’en font pas partie.');
    // Only a revision leaves signatures there.
    return sources.some(({ signatureCount }) => signatureCount > 0)
      ? undefined
      : t('Ce contrôle porte sur le fichier tel qu’il a été ouvert : celui que vous avez enregistré n’est plus signé.');
  },
);

/** How signatures are checked, and whom one trusts. */
function Controls({ onRevocation }: { onRevocation(on: boolean): void }) {
  // The caller passes what a change of the choice does, because the panel and the dialog must
  // react differently.
  const app = useAppWindow();
  const revocation = useSlice(revocationCheck, ({ on }) => on);
  return (
    <>
      <Checkbox
        label={t('Contrôler la révocation en ligne (OCSP, CRL)')}
        title={t(
          'Seuls le numéro du certificat et l’empreinte de son autorité partent sur le réseau, jamais le document.',
        )}
        checked={revocation}
        onChange={onRevocation}
      />
      <span className="spacer" />
      <Button
        title={t(
          'Fichier › Options › Signature et protection : motifs, contact, date de contrôle, serveurs d’horodatage',
        )}
        onClick={() => openSignatureOptions(app)}
      >
        {t('Options…')}
      </Button>
      <Button onClick={() => app.command('identities')}>{t('Identités approuvées…')}</Button>
    </>
  );
}

/**
 * Has the signatures checked as soon as it is shown, and again whenever the files, the stored file
 * or the revocation choice change. Until there are reports it shows the trouble, or else that the
 * check is running.
 */
export function SignaturesPanel() {
  const app = useAppWindow();
  // A text and no list, so that moving pages within one file leaves it equal and starts no new
  // check.
  const files = useSlice(fileIds);
  const stored = useSlice(documentState, ({ file }) => file);
  const revocation = useSlice(revocationCheck, ({ on }) => on);
  const { panel, trouble } = useSlice(signatureReports);
  const note = useSlice(checkedFile);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other files, a save or another choice give other reports
  useEffect(() => {
    // Each run has its own signal. The cleanup aborts it before the next run and when the panel
    // goes, so a slow earlier check cannot overwrite newer reports. The check itself runs on; its
    // result is dropped.
    const gone = new AbortController();
    void checkForPanel(app, gone.signal);
    return () => gone.abort();
  }, [app, files, stored, revocation]);

  return (
    <section className="signatures-panel" aria-label={t('Signatures')}>
      <PanelTitle>{t('Signatures')}</PanelTitle>
      <div className="signatures-body">
        {panel ? (
          <SignatureList reports={panel} note={note} />
        ) : trouble ? (
          <Trouble>{trouble}</Trouble>
        ) : (
          <p role="status">{t('Vérification des signatures…')}</p>
        )}
      </div>
      <footer>
        <Controls onRevocation={on => app.set(revocationCheck, { on })} />
      </footer>
    </section>
  );
}

/**
 * Open exactly as long as `dialog` holds reports. An empty list opens it too, for a document
 * without signatures.
 */
export function SignaturesDialog() {
  const app = useAppWindow();
  const reports = useSlice(signatureReports, ({ dialog }) => dialog);
  const note = useSlice(checkedFile);
  if (!reports) return null;
  const close = () => closeReports(app);

  // The old reports go first, as they were made under the other choice. The choice must be set
  // before the check starts, because `verifySignatures` reads it from the slice. In the panel,
  // setting it is enough: the effect there depends on it.
  function changeRevocation(on: boolean) {
    close();
    app.set(revocationCheck, { on });
    void verifySignatures(app);
  }
  return (
    <Dialog
      className="signatures-dialog"
      title={t('Signatures numériques')}
      onClose={close}
      aside={<Controls onRevocation={changeRevocation} />}
    >
      <SignatureList reports={reports} note={note} />
    </Dialog>
  );
}
