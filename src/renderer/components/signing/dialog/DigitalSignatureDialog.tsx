import './DigitalSignatureDialog.css';
import { useState } from 'react';
import type { Size } from '../../../../core/document/geometry';
import type { HandwrittenSignature, SignatureLook } from '../../../../core/signing/looks';
import { newPlanId, planSize, type SignaturePlan } from '../../../../core/signing/plans';
import type { SignatureTargets } from '../../../../core/signing/request';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/describeLoadError';
import { keepTimestampChoice } from '../../../state/signatureOptions';
import { changeLooks, keepPlan, loadLooks, loadPlans, removePlan } from '../../../state/signaturePlans';
import { type SignChoice, type SignedFile, saveSignChoice, saveSignedFile } from '../../../state/signChoice';
import type { SigningStart } from '../../../state/signing';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { RadioGroup, Trouble } from '../../kit/fields';
import { askConfirm } from '../../kit/prompts';
import { Section } from '../../kit/Section';
import { CancelButton, closing, type DialogWork, WorkFields, WorkLine } from '../../kit/useDialogWork';
import { AppearanceSection, NO_ZONE } from './AppearanceSection';
import { CertificateSection } from './CertificateSection';
import { DetailsSection } from './DetailsSection';
import type { SignatureChoices } from './digitalSign';
import { type PlanDraft, PlanSection } from './PlanSection';
import { ProofSection } from './ProofSection';
import {
  certifyOf,
  placeOf,
  type SignatureForm,
  signatureChoices,
  startingForm,
  withPlan,
  type Zone,
} from './signatureForm';
import { useCertificates } from './useCertificates';

interface DigitalSignatureDialogProps {
  start: SigningStart;
  /** Null while the document is being prepared. */
  targets: SignatureTargets | null;
  zone: Zone | null;
  /** Of a place on a page as it is seen, in points. */
  sizeSeen(place: Zone): Size;
  images: readonly HandwrittenSignature[];
  /** The name of the document's file, when it has one. */
  fileName: string | undefined;
  /** What is to be known of the document before it is signed. */
  warnings: readonly string[];
  /** It keeps all that was chosen, and is not to be seen. */
  hidden: boolean;
  work: DialogWork;
  /** `size` is that of the zone which a mere click places. */
  onTrace(size: Size): void;
  onSign(choices: SignatureChoices, file: SignedFile): void;
  onClose(): void;
}

const readLists = () => ({ plans: loadPlans(), looks: loadLooks() });

export function DigitalSignatureDialog(props: DigitalSignatureDialogProps) {
  const { start, targets, zone, sizeSeen, images, fileName, warnings, hidden, work, onTrace, onSign, onClose } = props;
  const app = useAppWindow();
  const [lists, setLists] = useState(readLists);
  const { plans, looks } = lists;
  const [form, setForm] = useState(() => {
    const plan = plans.find(({ id }) => id === start.planId);
    const form = plan ? withPlan(startingForm(), plan, looks) : startingForm();
    const place = zone ? null : start.field;
    return place === undefined ? form : { ...form, place, visible: true };
  });
  const plan = plans.find(({ id }) => id === form.planId);
  const [draft, setDraft] = useState<PlanDraft | null>(
    start.editPlan ? { name: plan?.name ?? '', description: plan?.description ?? '' } : null,
  );
  const [trouble, setTrouble] = useState('');
  const certificates = useCertificates(work.forgetTrouble);

  const { store, file } = certificates;
  const source = store === null ? 'file' : form.source;
  const system = store?.find(({ thumbprint }) => thumbprint === (form.thumbprint ?? store[0]?.thumbprint));
  const certificate = source === 'windows' ? system : file?.certificate;
  const look = looks.find(({ id }) => id === form.lookId);
  const image = images.find(({ id }) => id === form.imageId);
  const placing = placeOf(form, targets, zone);
  const certify = certifyOf(form, targets);
  const zoneSize = zone ? sizeSeen(zone) : form.zoneSize;
  const field = placing.fields.find(({ name }) => name === placing.chosen);
  const goesToFile = fileName !== undefined && form.file === 'same';
  const hasCertificate = source === 'windows' ? !!system : !!file;
  const missing = hasCertificate ? !placing.isReady && NO_ZONE : t('Choisissez un certificat de signature.');
  const isReady = !!targets && targets.certification !== 1 && !missing && !work.running;

  const change = (change: Partial<SignatureForm>) => setForm(form => ({ ...form, ...change }));
  function choose(change: Partial<SignatureForm>) {
    const next = { ...form, ...change };
    setForm(next);
    keepChoice(next);
  }

  /** Lists are kept for good, and others may have changed them. */
  function changeLists(action: () => void) {
    setTrouble('');
    try {
      action();
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
    setLists(readLists());
  }

  const keepLooks = (edited: readonly SignatureLook[]) =>
    changeLists(() =>
      changeLooks(app, stored => {
        const known = new Set([...looks, ...edited].map(({ id }) => id));
        return [...edited, ...stored.filter(({ id }) => !known.has(id))];
      }),
    );

  function choosePlan(plan: SignaturePlan | undefined) {
    if (!plan) return change({ planId: undefined });
    const next = withPlan(form, plan, looks);
    setForm(next);
    keepChoice(next);
  }

  function savePlan() {
    const name = draft?.name.trim();
    if (!draft || !name) return;
    const isEdited = !!start.editPlan && start.planId === plan?.id;
    const { reason, location, contact, visible, lookId, imageId } = form;
    const { width, height } = zoneSize;
    const saved = compact({
      id: plan && (isEdited || plan.name === name) ? plan.id : newPlanId(),
      name,
      description: draft.description.trim(),
      source,
      thumbprint: source === 'windows' ? (form.thumbprint ?? system?.thumbprint) : undefined,
      ...{ reason, location, contact, visible, lookId, imageId, certify },
      width: Math.round(width),
      height: Math.round(height),
    });
    changeLists(() => {
      keepPlan(app, saved);
      change({ planId: saved.id });
      setDraft(null);
    });
  }

  async function deletePlan({ id, name }: SignaturePlan) {
    const agreed = await askConfirm({
      title: t('Supprimer le plan de signature'),
      message: t('Supprimer le plan de signature « {name} » ?', { name }),
      confirm: t('Supprimer'),
    });
    if (agreed) changeLists(() => removePlan(app, id));
  }

  async function sign() {
    if (!isReady || (source === 'file' && !(await certificates.check()))) return;
    keepTimestampChoice(form.timestamped, form.serverId);
    if (fileName !== undefined) saveSignedFile(form.file);
    const { thumbprint } = system ?? {};
    // The next time no other card takes its place.
    if (source === 'windows') keepChoice({ ...form, thumbprint });
    const signer =
      source === 'windows' ? { windowsCertificate: thumbprint } : { p12: file?.bytes, password: file?.password };
    const choice = { form, source: compact(signer), certify, at: placing.at, look, image };
    onSign(signatureChoices(choice), goesToFile ? 'same' : 'new');
  }

  if (hidden) return null;
  const footer = (
    <>
      <div className="signature-outcome">
        <Trouble>{trouble || certificates.trouble}</Trouble>
        <WorkLine work={work} />
        {work.running && form.timestamped && (
          <p className="hint">
            {t('Si le serveur d’horodatage ne répond pas dans les 20 secondes, le document est signé sans lui.')}
          </p>
        )}
        {targets && !certificates.listing && missing && (
          <p className="hint" role="status">
            {missing}
          </p>
        )}
      </div>
      <CancelButton work={work} onClose={onClose} />
      <Button kind="primary" disabled={!isReady} onClick={sign}>
        {work.running ? t('Signature…') : goesToFile ? t('Signer et enregistrer') : t('Signer et enregistrer…')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Signature numérique')} size="medium" footer={footer} onClose={closing(work, onClose)} stays>
      <p className="hint">
        {t(
          'La signature est ajoutée à la fin du fichier : les signatures déjà présentes restent valides, et d’autres personnes pourront signer après vous. Toute autre modification ultérieure l’invaliderait : signez en dernier.',
        )}
      </p>
      {warnings.map(warning => (
        <Trouble key={warning}>{warning}</Trouble>
      ))}
      <WorkFields work={work} className="signature-columns">
        <div>
          <PlanSection
            plans={plans}
            chosen={plan}
            draft={draft}
            hasZone={!!zone}
            onChoose={choosePlan}
            onDraft={setDraft}
            onSave={savePlan}
            onRemove={deletePlan}
          />
          <CertificateSection certificates={certificates} source={source} certificate={certificate} onChoose={choose} />
          <AppearanceSection
            placing={targets && placing}
            zoneText={zone && zoneText(zone.page, zoneSize)}
            size={field ? sizeSeen(field) : zoneSize}
            {...{ form, certificate, looks, look, images, image }}
            onChange={change}
            onChoose={choose}
            onLooks={(edited, picked) => {
              keepLooks(edited);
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
          {fileName !== undefined && (
            <Section title={t('Après la signature')}>
              <RadioGroup<SignedFile>
                label={t('Après la signature')}
                value={form.file}
                options={[
                  { value: 'new', label: t('Enregistrer sous un autre nom… (l’original reste tel quel)') },
                  { value: 'same', label: t('Enregistrer dans le fichier ouvert ({name})', { name: fileName }) },
                ]}
                onChange={file => change({ file })}
              />
            </Section>
          )}
        </div>
      </WorkFields>
    </Dialog>
  );
}

const keepChoice = ({ source, thumbprint, visible, imageId }: SignChoice) =>
  saveSignChoice(compact({ source, thumbprint, visible, imageId }));

const zoneText = (page: number, { width, height }: Size) =>
  t('Zone tracée page {x} ({size}).', { x: page + 1, size: planSize(width, height) });
