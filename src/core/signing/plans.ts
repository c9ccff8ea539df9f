import { byText } from '../../shared/byText';
import { compact } from '../../shared/compact';
import { between, type Check, isRecord, lineOrNone, oneOf, readFields, textOrNone } from '../../shared/json';
import { newId } from '../../shared/newId';
import type { Size } from '../document/geometry';
import { coreLocale, french, LOCALES, t } from '../i18n';
import { convertLength } from '../viewer/lengths';
import type { CertificationLevel } from './request';

/** How a user signs a certain kind of document. It holds neither a file nor a password. */
export interface SignaturePlan {
  id: string;
  name: string;
  description: string;
  /** Where the certificate comes from: the system with its cards, or a file that is chosen when signing. */
  source: 'windows' | 'file';
  thumbprint?: string;
  reason: string;
  location: string;
  contact: string;
  visible: boolean;
  lookId?: string;
  /** Of a handwritten signature. */
  imageId?: string;
  certify: 0 | CertificationLevel;
  /** Of what is seen, in points. */
  width: number;
  height: number;
}

/** What a certified document allows, in French. */
export const CERTIFY_TEXT: Readonly<Record<CertificationLevel, string>> = {
  1: french('Aucune modification'),
  2: french('Remplir les formulaires et signer'),
  3: french('Remplir les formulaires, signer et commenter'),
};

/** Of a signature whose place nobody has traced. */
export const USUAL_SIGNATURE_SIZE: Readonly<Size> = { width: 170, height: 90 };

const LONGEST_SIDE = 14_400;
const isLength = between(1, LONGEST_SIDE);

const USUAL_PLAN: Omit<SignaturePlan, 'id' | 'name' | 'thumbprint' | 'lookId' | 'imageId'> = {
  description: '',
  source: 'windows',
  reason: '',
  location: '',
  contact: '',
  visible: true,
  certify: 0,
  ...USUAL_SIGNATURE_SIZE,
};

const CHECKS: { [Key in keyof typeof USUAL_PLAN]?: Check } = {
  source: oneOf(['windows', 'file']),
  certify: oneOf([0, 1, 2, 3]),
  width: isLength,
  height: isLength,
};

/** From the storage or a settings file. Undefined for what is no plan. */
export function readPlan(stored: unknown): SignaturePlan | undefined {
  if (!isRecord(stored)) return undefined;
  const [id, name] = [textOrNone(stored.id), lineOrNone(stored.name)];
  if (!id || !name) return undefined;
  return compact({
    id,
    name,
    ...readFields(stored, USUAL_PLAN, CHECKS),
    thumbprint: textOrNone(stored.thumbprint),
    lookId: textOrNone(stored.lookId),
    imageId: textOrNone(stored.imageId),
  });
}

/** For a look, too. */
export const newPlanId = () => newId('p');

/** Names that differ in nothing but capitals count as the same. */
export function copyName(name: string, existing: readonly string[]): string {
  const taken = new Set(existing.map(other => other.toLowerCase()));
  let copy = t('{name} (copie)', { name });
  for (let n = 2; taken.has(copy.toLowerCase()); n++) copy = t('{name} (copie {n})', { name, n });
  return copy;
}

/** By name. */
export function planGroups(plans: readonly SignaturePlan[]) {
  const sorted = plans.toSorted((a, b) => byText(a.name, b.name));
  return { sign: sorted.filter(({ certify }) => !certify), certify: sorted.filter(({ certify }) => certify) };
}

/** As "6 × 3,2 cm". */
export function planSize(width: number, height: number): string {
  const [w, h] = [width, height].map(points =>
    convertLength(points, 'pt', 'cm').toLocaleString(coreLocale(), { maximumFractionDigits: 1 }),
  );
  return t('{w} × {h} cm', { w, h });
}

/** As it goes on after a colon. German keeps the capitals of its nouns. */
function permitted(level: CertificationLevel) {
  const text = t(CERTIFY_TEXT[level]);
  return coreLocale() === LOCALES.de ? text : text.toLowerCase();
}

/** A plan in a few lines. Without the name of its look it has the standard one. */
export function planSummary(plan: SignaturePlan, lookName?: string): string[] {
  const { certify, visible, source, width, height, imageId } = plan;
  const [reason, location, contact] = [plan.reason.trim(), plan.location.trim(), plan.contact.trim()];
  return [
    certify ? t('Certification ; ensuite permis : {x}', { x: permitted(certify) }) : t('Signature d’approbation'),
    visible ? t('Visible sur la page, {size}', { size: planSize(width, height) }) : t('Invisible'),
    source === 'windows'
      ? t('Certificat : clé USB, carte à puce ou certificat installé')
      : t('Certificat : fichier .pfx ou .p12, choisi au moment de signer'),
    reason && t('Motif : {x}', { x: reason }),
    location && t('Lieu : {x}', { x: location }),
    contact && t('Contact : {x}', { x: contact }),
    visible && t('Apparence : {x}', { x: lookName ?? t('Standard') }),
    visible && imageId && t('Avec la signature manuscrite'),
  ].filter(line => !!line) as string[];
}
