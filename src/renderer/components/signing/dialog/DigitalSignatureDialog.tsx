import './DigitalSignatureDialog.css';
import { useState } from 'react';
import type { Size } from '../../../../core/geometry/geometry';
import { planSize } from '../../../../core/signing/describePlan';
import type { SignatureTargets } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { useHandwritten } from '../../../state/signing/handwrittenSignatures';
import { keepLooks, useLooks } from '../../../state/signing/signatureLooks';
import { usePlans } from '../../../state/signing/signaturePlans';
import { type SignedFile, saveSignedFile } from '../../../state/signing/signChoice';
import type { SigningStart } from '../../../state/signing/signing';
import { measureUnit } from '../../../state/viewer/viewAids';
import { Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { AppearanceSection, NO_ZONE } from './AppearanceSection';
import { CertificateSection } from './CertificateSection';
import { DetailsSection } from './DetailsSection';
import type { SignatureChoices } from './digitalSign';
import { draftOf, PlanSection } from './PlanSection';
import { ProofSection } from './ProofSection';
import {
  certifyOf,
  planSettings,
  signatureChoices,
  signaturePlaceOf,
  startingForm,
  withPlan,
  type Zone,
} from './signatureForm';
import { useSigner } from './useSigner';

interface DigitalSignatureDialogProps {
  start: SigningStart;
  /** Null while the document is being prepared. */
  targets: SignatureTargets | null;
  zone: Zone | null;
  /** The zone lies over what others have signed. */
  hidesSigned: boolean;
  /** Of a place on a page as it is seen, in points. */
  sizeSeen(place: Zone): Size;
  /** The name of the document's file, when it has one. */
  fileName: string | undefined;
  /** What is to be known of the document before it is signed. */
  notice: string | false;
  /** What will be lost, or is not possible. */
  warnings: readonly string[];
  /** The dialog keeps all that was chosen, and is not to be seen. */
  hidden: boolean;
  work: DialogWork;
  /** `size` is that of the zone which a mere click places. */
  onTrace(size: Size): void;
  onSign(choices: SignatureChoices, file: SignedFile): void;
  onClose(): void;
}

export function DigitalSignatureDialog(props: DigitalSignatureDialogProps) {
  const {
    start,
    targets,
    zone,
    hidesSigned,
    sizeSeen,
    fileName,
    notice,
    warnings,
    hidden,
    work,
    onTrace,
    onSign,
    onClose,
  } = props;
  const [plans, looks, images] = [usePlans(), useLooks(), useHandwritten()];
  const signer = useSigner(() => {
    const plan = plans.find(({ id }) => id === start.planId);
    const form = plan ? withPlan(startingForm(), plan, looks) : startingForm();
    const place = zone ? null : start.field;
    return place === undefined ? form : { ...form, place, visible: true };
  });
  const { form, change, choose, choosePlan, file, source, certificate } = signer;
  const plan = plans.find(({ id }) => id === form.planId);
  const [draft, setDraft] = useState(start.editPlan ? draftOf(plan) : null);
  const { trouble, attempt } = useAttempt();
  const system = {
    ...signer.system,
    refresh() {
      // A card that was missing is there now.
      work.forgetTrouble();
      return signer.system.refresh();
    },
  };
  const look = looks.find(({ id }) => id === form.lookId);
  const image = images.find(({ id }) => id === form.imageId);
  const placing = signaturePlaceOf(form, targets, zone);
  const certify = certifyOf(form, targets);
  const zoneSize = zone ? sizeSeen(zone) : form.zoneSize;
  const field = placing.fields.find(({ name }) => name === placing.chosen);
  const goesToFile = fileName !== undefined && form.file === 'same';
  const missing = signer.missing || (!placing.isReady && NO_ZONE);

  async function sign() {
    const source = await signer.confirm();
    if (!source) return;
    if (fileName !== undefined) saveSignedFile(form.file);
    const choice = { form, source, certify, at: placing.at, look, image };
    onSign(signatureChoices(choice), goesToFile ? 'same' : 'new');
  }

  if (hidden) return null;
  const aside = (
    <>
      {fileName !== undefined && (
        <Select<SignedFile>
          aria-label={t('Après la signature')}
          title={t('Après la signature')}
          disabled={work.running}
          value={form.file}
          options={[
            { value: 'new', label: t('Enregistrer sous un autre nom… (l’original reste tel quel)') },
            { value: 'same', label: t('Enregistrer dans le fichier ouvert ({name})', { name: fileName }) },
          ]}
          onChange={file => change({ file })}
        />
      )}
      <Trouble>{trouble || (source === 'windows' ? system : file).trouble}</Trouble>
      {work.running && form.timestamped && (
        <p className="hint">
          {t('Si le serveur d’horodatage ne répond pas dans les 20 secondes, le document est signé sans lui.')}
        </p>
      )}
    </>
  );
  return (
    <Dialog
      title={t('Signature numérique')}
      size="wide"
      onClose={onClose}
      answer={{
        label: work.running ? t('Signature…') : goesToFile ? t('Signer et enregistrer') : t('Signer et enregistrer…'),
        give: sign,
        refusal: targets && !system.listing && missing,
        disabled: !targets || targets.certification === 1 || !!missing,
        byButton: true,
      }}
      work={work}
      aside={aside}
      stays
    >
      <p className="hint">
        {t(
          'La signature est ajoutée à la fin du fichier : les signatures déjà présentes restent valides, et d’autres personnes pourront signer après vous. Toute autre modification ultérieure l’invaliderait : signez en dernier.',
        )}
      </p>
      {notice && <p className="hint">{notice}</p>}
      {warnings.map(warning => (
        <Trouble key={warning}>{warning}</Trouble>
      ))}
      <WorkFields work={work} className="signature-columns">
        <div>
          <PlanSection
            start={start}
            chosen={plan}
            settings={planSettings(form, { source, thumbprint: signer.planned, certify }, zoneSize)}
            draft={draft}
            hasZone={!!zone}
            onChoose={choosePlan}
            onDraft={setDraft}
            onSaved={planId => change({ planId })}
            attempt={attempt}
          />
          <CertificateSection {...{ system, file, source, certificate }} onChoose={choose} />
        </div>
        <div>
          <AppearanceSection
            placing={targets && placing}
            zoneText={zone && zoneText(zone.page, zoneSize)}
            hidesSigned={hidesSigned}
            size={field ? sizeSeen(field) : zoneSize}
            {...{ form, certificate, looks, look, images, image }}
            onChange={change}
            onChoose={choose}
            onLooks={(seen, edited, picked) => {
              void attempt(() => keepLooks(seen, edited));
              if (picked !== undefined) change({ lookId: picked });
            }}
            onTrace={() => onTrace(form.zoneSize)}
          />
        </div>
        <div>
          <DetailsSection
            form={form}
            certify={certify}
            isSigned={!!targets?.signatures}
            email={certificate?.email}
            onChange={change}
          />
          <ProofSection form={form} onChange={change} />
        </div>
      </WorkFields>
    </Dialog>
  );
}

const zoneText = (page: number, { width, height }: Size) =>
  t('Zone tracée page {x} ({size}).', { x: page + 1, size: planSize(width, height, measureUnit()) });
