import type { Size } from '../../../../core/geometry/geometry';
import { latin1Bytes } from '../../../../core/pdf/strings';
import { type HandwrittenSignature, lookForRequest, type SignatureLook } from '../../../../core/signing/looks';
import { type SignaturePlan, USUAL_SIGNATURE_SIZE } from '../../../../core/signing/plans';
import type {
  CertificationLevel,
  SignatureFormat,
  SignaturePlace,
  SignatureTargets,
  SigningSource,
} from '../../../../core/signing/request';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import {
  defaultServer,
  loadDefaultContact,
  loadSignatureFormat,
  loadTimestampSettings,
  timestampRequest,
} from '../../../state/signing/signatureOptions';
import {
  type LongTermChoice,
  loadLongTermChoice,
  loadSignChoice,
  loadSignedFile,
  type SignChoice,
  type SignedFile,
} from '../../../state/signing/signChoice';
import type { SignatureChoices } from './digitalSign';

/** All that the user chooses but for the certificate. */
export interface SignatureForm extends SignChoice {
  planId?: string | undefined;
  /** 0 for a signature that approves. */
  certify: 0 | CertificationLevel;
  reason: string;
  location: string;
  contact: string;
  lookId?: string | undefined;
  /** A field by its name, null for a place to be traced; undefined until one is chosen. */
  place?: string | null;
  /** What a click on the page places, in points as seen. */
  zoneSize: Size;
  timestamped: boolean;
  serverId: string;
  format: SignatureFormat;
  longTerm: LongTermChoice;
  /** While the choice is to be asked. */
  longTermNow: boolean;
  file: SignedFile;
}

export const APPROVAL = t('Approbation du document');
export const CERTIFICATION = t('Certification du document');

export function startingForm(): SignatureForm {
  const { enabled, defaultId } = loadTimestampSettings();
  return {
    ...loadSignChoice(),
    certify: 0,
    reason: APPROVAL,
    location: '',
    contact: loadDefaultContact(),
    zoneSize: USUAL_SIGNATURE_SIZE,
    timestamped: enabled,
    serverId: defaultId,
    format: loadSignatureFormat(),
    longTerm: loadLongTermChoice(),
    longTermNow: false,
    file: loadSignedFile(),
  };
}

/** A plan names its certificate or leaves the last one. */
export function withPlan(form: SignatureForm, plan: SignaturePlan, looks: readonly SignatureLook[]): SignatureForm {
  const { source, thumbprint = form.thumbprint, visible, imageId, reason, location, contact, certify } = plan;
  return {
    ...form,
    source,
    thumbprint,
    visible,
    imageId,
    reason,
    location,
    contact,
    certify,
    planId: plan.id,
    lookId: looks.find(({ id }) => id === plan.lookId)?.id,
    zoneSize: { width: plan.width, height: plan.height },
  };
}

export type Zone = Extract<SignaturePlace, { page: number }>;

export type PlanSettings = Omit<SignaturePlan, 'id' | 'name' | 'description'>;

/** What a plan keeps of it. The thumbprint is that of a certificate of the system. */
export function planSettings(
  { reason, location, contact, visible, lookId, imageId }: SignatureForm,
  { source, thumbprint, certify }: Pick<PlanSettings, 'source' | 'certify'> & { thumbprint: string | undefined },
  { width, height }: Size,
): PlanSettings {
  return compact({
    thumbprint: source === 'windows' ? thumbprint : undefined,
    source,
    reason,
    location,
    contact,
    visible,
    lookId,
    imageId,
    certify,
    width: Math.round(width),
    height: Math.round(height),
  });
}

/** Where the signature will be seen, as far as the document lets it. */
export function signaturePlaceOf(
  { visible, place }: SignatureForm,
  targets: SignatureTargets | null,
  zone: Zone | null,
) {
  const fields = targets?.fields ?? [];
  // A certified document has its places.
  const mayTrace = !targets?.certification;
  const maySee = mayTrace || fields.length > 0;
  const isVisible = visible && maySee;
  const isListed = place === null ? mayTrace : fields.some(({ name }) => name === place);
  const chosen = isListed ? (place as string | null) : (fields[0]?.name ?? null);
  const at: SignaturePlace | null = chosen === null ? zone : { field: chosen };
  return { fields, mayTrace, maySee, isVisible, chosen, at: isVisible ? at : null, isReady: !isVisible || !!at };
}

export type Placing = ReturnType<typeof signaturePlaceOf>;

export const certifyOf = ({ certify }: SignatureForm, targets: SignatureTargets | null) =>
  // A certification has to be the first signature.
  targets?.signatures ? 0 : certify;

interface Choice {
  form: SignatureForm;
  source: SigningSource;
  certify: 0 | CertificationLevel;
  at: SignaturePlace | null;
  look?: SignatureLook | undefined;
  image?: HandwrittenSignature | undefined;
}

/** What the core is asked for. */
export function signatureChoices({ form, source, certify, at, look, image }: Choice): SignatureChoices {
  const { reason, location, contact, timestamped, serverId, format, longTerm, longTermNow } = form;
  const server = defaultServer({ ...loadTimestampSettings(), defaultId: serverId });
  return compact({
    ...source,
    ...(timestamped && timestampRequest(server)),
    reason,
    location,
    contact: contact.trim() || undefined,
    certify: certify || undefined,
    format: format === 'cades' ? format : undefined,
    ltv: longTerm === 'always' || (longTerm === 'ask' && longTermNow) || undefined,
    ...(at && {
      visible: at,
      image: image && latin1Bytes(atob(image.base64)),
      look: lookForRequest(look),
    }),
  });
}
