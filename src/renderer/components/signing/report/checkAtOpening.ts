/*
 * Checks a signed file in the background after its opening and puts the verdict in the place of
 * the notice that the file is signed. The state is read first, then come three waits: for the
 * drawing, for the check and, with a forged or altered signature, for a status that may be
 * replaced. After the last two it is asked again whether the document is still the same one.
 */
import type { SignatureReport } from '../../../../core/signing/report';
import { t } from '../../../i18n';
import { viewDrawn } from '../../../pdf/drawing/inTurn';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { setNotice, status } from '../../../state/frame/status';
import { loadVerifyOnOpen } from '../../../state/signing/signatureOptions';
import type { AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { signedNotice } from '../../files/opening/tellOfOpening';
import { checkFile } from './checkSignatures';
import { isDoubtful } from './signatureStatus';

/** In the background, once the document can be seen. A check that fails says nothing: nobody has asked for it. */
export async function checkAtOpening(app: AppWindow, signed: DocumentSource) {
  // Taken before the first wait; read later, it could already belong to another opening.
  const { edition } = app.get(documentState);
  if (!loadVerifyOnOpen()) return;
  // The text as it stands now is kept, to find it again later at the start of the notice.
  const said = signedNotice(app);
  await viewDrawn();
  // These options replace the user's own as a whole: nothing is asked of the network about
  // revocation, and validity is judged at the time of signing.
  const reports = await checkFile(app, signed, { revocation: false, validityAt: 'signing' });
  const isOutdated = () => app.get(documentState).edition !== edition;
  /** Of a notice, what was said besides the signatures stays. */
  const others = (message: string) => (said && message.startsWith(said) ? message.slice(said.length) : undefined);
  // A passing message may give way, and so may a lasting one that begins with the signature
  // notice. If that notice is « A » and the status reads « A B », then « B » is kept behind the
  // verdict.
  const mayBeReplaced = ({ message, stays }: { message: string; stays: boolean }) =>
    !stays || others(message) !== undefined;
  // An empty list would otherwise end in a verdict on 0 signatures.
  if (!reports.length || isOutdated()) return;
  // What else the user must know comes first. But no forgery hides behind it.
  if (reports.some(({ status }) => status === 'invalid' || status === 'altered'))
    await until(app, status, mayBeReplaced);
  // Read anew, since the status may have changed during the waits. A harmless verdict is simply
  // dropped when something more important stands there.
  const present = app.get(status);
  if (!isOutdated() && mayBeReplaced(present)) setNotice(app, verdictOn(reports) + (others(present.message) ?? ''));
}

/**
 * The gravest finding speaks alone: invalid before altered, and the counts only when there is
 * neither.
 */
function verdictOn(reports: readonly SignatureReport[]) {
  const { length } = reports;
  const count = (isOne: (report: SignatureReport) => boolean) => reports.filter(isOne).length;
  const bad = count(({ status }) => status === 'invalid');
  if (bad)
    return t(
      'Attention : {bad} signature(s) non valide(s) sur {length}. Protection › Vérifier les signatures pour le détail.',
      { bad, length },
    );
  const altered = count(({ status }) => status === 'altered');
  if (altered)
    return t(
      'Attention : ce document a été changé après {altered} {altered|signature|signatures} sur {length}. Protection › Vérifier les signatures pour le détail.',
      { altered, length },
    );
  const changed = count(({ status }) => status === 'modified');
  // This cuts across the statuses: a signature followed by changes whose signer is not vouched for
  // counts in both, so the numbers may add up to more than `length`.
  const unknownIssuer = count(isDoubtful);
  return t('{length} signature(s) : {ok} valide(s){x}{x2}. Protection › Vérifier les signatures pour le détail.', {
    length,
    ok: count(({ status }) => status === 'valid'),
    x: changed ? t(', {changed} suivie(s) de modifications', { changed }) : '',
    x2: unknownIssuer ? t(', {unknownIssuer} d’identité non garantie', { unknownIssuer }) : '',
  });
}
