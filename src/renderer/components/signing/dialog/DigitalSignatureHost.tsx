import { useEffect, useEffectEvent, useState } from 'react';
import { nameShown } from '../../../../core/forms/formWidget';
import type { Size } from '../../../../core/geometry/geometry';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { PROTECTED_NOTICE } from '../../../state/document/protection';
import { refusedAnswers } from '../../../state/forms/formFilling';
import { setNotice } from '../../../state/frame/status';
import { type SigningStart, signingUi } from '../../../state/signing/signing';
import { type PickedZone, pickZone } from '../../../state/viewer/zonePick';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { reasonForWhole } from '../../files/saving/addRevision';
import { areSignaturesOwn } from '../../files/saving/endingSignatures';
import { reasonToRefuse } from '../../files/saving/save';
import { ownFile } from '../../files/saving/target';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import { DigitalSignatureDialog } from './DigitalSignatureDialog';
import { digitalSign, type SignatureChoices } from './digitalSign';
import { type DocumentToSign, documentToSign } from './documentToSign';
import type { Zone } from './signatureForm';

export default function DigitalSignatureHost({ start }: { start: SigningStart }) {
  const app = useAppWindow();
  const { file, revision, dirty } = useSlice(documentState);
  const [latest, setLatest] = useState<(DocumentToSign & { revision: object }) | null>(null);
  const [zone, setZone] = useState(start.zone ?? null);
  const [tracing, setTracing] = useState(false);
  const work = useDialogWork(t('signature'), close);
  // While it signs, the window may go on with the signed file: the dialog is then about to close.
  const prepared = work.running || latest?.revision === revision ? latest : null;

  /** Another one may have been asked for meanwhile. */
  function close() {
    if (app.get(signingUi).dialog === start) app.set(signingUi, { dialog: null });
  }

  function refuse(reason: string) {
    close();
    setNotice(app, reason);
  }

  const prepare = useEffectEvent(async (signal: AbortSignal) => {
    if (work.running || prepared) return;
    const refusal = reasonToRefuse(app);
    if (refusal) return refuse(refusal);
    try {
      const document = await documentToSign(app, signal);
      if (signal.aborted) return;
      // Only the attachments are encrypted, which is not known before.
      if (document.targets.encrypted) return refuse(PROTECTED_NOTICE);
      setLatest({ ...document, revision });
    } catch (error) {
      if (signal.aborted) return;
      refuse(t('Signature impossible : {x}', { x: describeLoadError(error) }));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is signed is the document as it is now
  useEffect(() => {
    const ending = new AbortController();
    void prepare(ending.signal);
    return () => ending.abort();
  }, [revision, work.running]);

  const [hidesSigned, setHidesSigned] = useState(false);
  useEffect(() => {
    let isCurrent = true;
    const place = zone && placeOn(app, zone);
    setHidesSigned(false);
    // Whoever can't be warned may sign nevertheless.
    const answer = place && prepared?.hidesSigned?.(place).catch(() => false);
    void answer?.then(hides => isCurrent && setHidesSigned(hides));
    return () => {
      isCurrent = false;
    };
  }, [app, prepared, zone]);

  async function trace(clickSize: Size) {
    let comesBack = false;
    setTracing(true);
    const traced = await pickZone(app, {
      hint: t(
        'Tracez sur la page la zone de la signature, ou placez son cadre avec les flèches, puis Entrée (Échap pour annuler).',
      ),
      tooltip: t('Tracez la zone de la signature'),
      clickSize,
      onEscape: () => {
        comesBack = true;
      },
    });
    if (traced) setZone(traced);
    // Who turns to something else meanwhile doesn't want it over that.
    else if (!comesBack) close();
    setTracing(false);
  }

  const sign = (choices: SignatureChoices, file: 'same' | 'new') =>
    prepared && work.start((app, signal) => digitalSign(app, { document: prepared, choices, file, signal }));

  return (
    <DigitalSignatureDialog
      start={start}
      targets={prepared?.targets ?? null}
      zone={zone && placeOn(app, zone)}
      hidesSigned={hidesSigned}
      sizeSeen={place => sizeSeen(app, place)}
      fileName={file?.location === undefined ? undefined : file.name}
      notice={
        !!prepared &&
        dirty &&
        !endsSignatures(app, prepared) &&
        t('Les modifications en cours seront incluses dans le document signé.')
      }
      warnings={prepared ? warningsOf(app, prepared) : []}
      hidden={tracing}
      work={work}
      onTrace={trace}
      onSign={sign}
      onClose={close}
    />
  );
}

/** Null once its page has gone. */
function placeOn(app: AppWindow, { pageId, rect }: PickedZone): Zone | null {
  const page = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  return page < 0 ? null : { page, rect };
}

function sizeSeen(app: AppWindow, { page: index, rect }: Zone) {
  const page = app.get(documentState).pages[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  return visualSize(rect, size ? totalRotation(size, page.rotation) : 0);
}

const endsSignatures = (app: AppWindow, { isFile }: DocumentToSign) =>
  !isFile && app.get(documentState).sources.some(source => source.signatureCount > 0);

function warningsOf(app: AppWindow, document: DocumentToSign) {
  const { targets, missing } = document;
  const ends = endsSignatures(app, document);
  return [
    targets.certification === 1 &&
      t('Ce document est certifié sans aucune modification permise : il ne peut plus recevoir d’autre signature.'),
    ends &&
      t(
        'Les modifications en cours vont retirer les signatures déjà présentes. Pour signer à la suite des autres signataires, annulez d’abord vos modifications (ou rouvrez le fichier).',
      ),
    ends &&
      !!ownFile(app) &&
      !reasonForWhole(app) &&
      areSignaturesOwn(app) &&
      t(
        'Pour garder vos modifications et ces signatures, fermez cette fenêtre, choisissez Traitement avancé › Enregistrer une révision, puis signez.',
      ),
    missing,
    ...app
      .get(refusedAnswers)
      .map(({ widget, message }) =>
        t('La réponse à « {name} » ne sera pas signée : {message}', { name: nameShown(widget), message }),
      ),
  ].filter(text => !!text) as string[];
}
