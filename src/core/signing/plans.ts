import { compact } from '../../shared/compact';
import { between, type Check, isRecord, lineOrNone, oneOf, readFields, textOrNone } from '../../shared/json';
import { newId } from '../../shared/newId';
import type { Size } from '../geometry/geometry';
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
