import { compact } from '../../../shared/compact';
import { isRecord, lineOrNone, textOrNone } from '../../../shared/json';
import { newId } from '../../../shared/newId';
import { french } from '../../i18n';
import type { CertificateProtection } from '../../pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS, type Permissions, readPermissions } from '../../pdf/encryption/permissions';
import { readCertificateProtection } from '../../pdf/encryption/readCertificateProtection';
import { copyName } from '../copyName';
import { type Algorithm, isAlgorithm } from '../security';

/** Settings of a protection under a name. It holds no password. */
export interface ProtectionPlan {
  id: string;
  name: string;
  description: string;
  /** The document is to open with a password. */
  openPassword: boolean;
  /** Only `permissions` remain, unless someone knows a second password. */
  restrict: boolean;
  permissions: Permissions;
  algorithm: Algorithm;
  /** The plan came with the program, and is never stored. */
  builtin?: boolean;
  /** The plan encrypts for these people, without a password. */
  certificates?: CertificateProtection;
}

const READING: Readonly<Permissions> = {
  printing: true,
  copying: true,
  modifying: false,
  annotating: false,
  fillingForms: false,
  assembly: false,
};

/** The texts of these plans are in French. */
export const BUILTIN_PROTECTION_PLANS: readonly ProtectionPlan[] = [
  {
    id: 'confidentialite',
    name: french('Confidentialité'),
    description: french('Mot de passe exigé pour ouvrir le document ; une fois ouvert, tout est permis.'),
    openPassword: true,
    restrict: false,
    permissions: ALL_PERMISSIONS,
    algorithm: 'AES-256',
    builtin: true,
  },
  {
    id: 'aucune-modification',
    name: french('Aucune modification'),
    description: french(
      'S’ouvre sans mot de passe ; lecture, impression et copie permises, rien ne peut être modifié.',
    ),
    openPassword: false,
    restrict: true,
    permissions: READING,
    algorithm: 'AES-256',
    builtin: true,
  },
  {
    id: 'interactif',
    name: french('Interactif'),
    description: french(
      'S’ouvre sans mot de passe ; formulaires et commentaires permis, contenu et pages non modifiables.',
    ),
    openPassword: false,
    restrict: true,
    permissions: { ...READING, annotating: true, fillingForms: true },
    algorithm: 'AES-256',
    builtin: true,
  },
];

/** In letters. */
export const LONGEST_DESCRIPTION = 1000;

/** From the storage or a settings file, which come from anywhere. Undefined for what is no plan. */
export function readProtectionPlan(stored: unknown): ProtectionPlan | undefined {
  if (!isRecord(stored)) return undefined;
  const { algorithm, certificates } = stored;
  const [id, name] = [textOrNone(stored.id), lineOrNone(stored.name)];
  const permissions = readPermissions(stored.permissions);
  const people = certificates === undefined ? undefined : readCertificateProtection(certificates);
  // A plan for people must never become one that locks nobody out.
  if (!id || !name || !permissions || !isAlgorithm(algorithm) || (certificates !== undefined && !people))
    return undefined;
  // Entries go by their ids: another plan than the chosen one would be applied.
  if (BUILTIN_PROTECTION_PLANS.some(plan => plan.id === id)) return undefined;
  return compact({
    id,
    name,
    description: lineOrNone(stored.description, LONGEST_DESCRIPTION) ?? '',
    openPassword: stored.openPassword === true,
    restrict: stored.restrict === true,
    permissions,
    algorithm,
    certificates: people,
  });
}

export const newProtectionPlanId = () => newId('pp');

/** Under a name that none of the others has. */
export function copyPlan(plan: ProtectionPlan, id: string, existing: readonly ProtectionPlan[]): ProtectionPlan {
  const { builtin, ...settings } = plan;
  const names = existing.map(({ name }) => name);
  return { ...settings, id, name: copyName(plan.name, names) };
}
