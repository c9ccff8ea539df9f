// What a protection lets others do (ISO 32000-2, Table 22): as the user sets it, and as it is in force in a file.
import { compact } from '../../../shared/compact';
import { isRecord } from '../../../shared/json';
import { french, t } from '../../i18n';

export interface Permissions {
  printing: boolean;
  copying: boolean;
  modifying: boolean;
  annotating: boolean;
  fillingForms: boolean;
  /** Only false counts: printing is limited to a low resolution. */
  highResolution?: boolean;
  /** As `modifying` when absent. */
  assembly?: boolean;
  /** Granted when absent. */
  accessibility?: boolean;
}

export const ALL_PERMISSIONS: Readonly<Permissions> = {
  printing: true,
  copying: true,
  modifying: true,
  annotating: true,
  fillingForms: true,
};

const flagOrNone = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

/** The rights that a record has only where they were chosen: without them others decide. */
export const finerRights = (stored: Record<string, unknown>): Partial<Permissions> =>
  compact({
    highResolution: flagOrNone(stored.highResolution),
    assembly: flagOrNone(stored.assembly),
    accessibility: flagOrNone(stored.accessibility),
  });

/** From what is stored, or comes from elsewhere: only what it grants is granted. */
export function readPermissions(stored: unknown): Permissions | undefined {
  if (!isRecord(stored)) return undefined;
  return {
    printing: stored.printing === true,
    copying: stored.copying === true,
    modifying: stored.modifying === true,
    annotating: stored.annotating === true,
    fillingForms: stored.fillingForms === true,
    ...finerRights(stored),
  };
}

export interface DocumentRights {
  printing: 'none' | 'low' | 'high';
  copying: boolean;
  /** Without it the opened file is read-only. */
  modifying: boolean;
  annotating: boolean;
  fillingForms: boolean;
  accessibility: boolean;
  assembling: boolean;
}

export const ALL_RIGHTS: Readonly<DocumentRights> = {
  ...ALL_PERMISSIONS,
  printing: 'high',
  accessibility: true,
  assembling: true,
};

/** Counted from 1. The last four exist from revision 3 on. */
const BITS = {
  printing: 3,
  modifying: 4,
  copying: 5,
  annotating: 6,
  fillingForms: 9,
  accessibility: 10,
  assembly: 11,
  highResolution: 12,
} as const;
type Right = keyof typeof BITS;

const maskOf = (right: Right) => 1 << (BITS[right] - 1);

/** The entry /P. Its two lowest bits are clear, and all that have no meaning are set. */
export function permissionBits(permissions: Permissions): number {
  const granted: Record<Right, boolean> = {
    ...permissions,
    accessibility: permissions.accessibility ?? true,
    assembly: assemblyOf(permissions),
    highResolution: permissions.printing && permissions.highResolution !== false,
  };
  return (Object.keys(BITS) as Right[]).reduce((bits, right) => (granted[right] ? bits : bits & ~maskOf(right)), -4);
}

export function rightsFromBits(bits: number, revision = 3): DocumentRights {
  const has = (right: Right) => (bits & maskOf(right)) !== 0;
  const refined = revision >= 3;
  return {
    printing: !has('printing') ? 'none' : refined && !has('highResolution') ? 'low' : 'high',
    copying: has('copying'),
    modifying: has('modifying'),
    annotating: has('annotating'),
    fillingForms: has('annotating') || (refined && has('fillingForms')),
    accessibility: has(refined ? 'accessibility' : 'copying'),
    assembling: has(refined ? 'assembly' : 'modifying'),
  };
}

/** In a file that is encrypted for people, the second bit allows everything, whatever the others say. */
export const rightsForPeople = (bits: number) => (bits & 2 ? ALL_RIGHTS : rightsFromBits(bits));

/** All eight of them. */
export const permissionsOf = ({ printing, assembling, ...same }: DocumentRights): Permissions => ({
  ...same,
  printing: printing !== 'none',
  highResolution: printing === 'high',
  assembly: assembling,
});

export const isRestricted = (rights: DocumentRights | null | undefined) =>
  !!rights && Object.entries(ALL_RIGHTS).some(([right, all]) => rights[right as keyof DocumentRights] !== all);

/** As others must do without them. */
const RIGHT_NAMES = {
  printing: french('impression'),
  copying: french('copie'),
  modifying: french('modification'),
  annotating: french('commentaires'),
  fillingForms: french('remplissage des formulaires'),
  assembly: french('assemblage des pages'),
  accessibility: french('accès des lecteurs d’écran'),
} as const;
type NamedRight = keyof typeof RIGHT_NAMES;

export const assemblyOf = ({ assembly, modifying }: Permissions) => assembly ?? modifying;

/** The names of what a protection denies. */
export function deniedRights(permissions: Permissions): string[] {
  const granted = { accessibility: true, ...permissions, assembly: assemblyOf(permissions) };
  return (Object.keys(RIGHT_NAMES) as NamedRight[])
    .filter(right => !granted[right])
    .map(right => t(RIGHT_NAMES[right]));
}

/** For the status bar; empty when nothing is denied. */
export function deniedRightsText(rights: DocumentRights): string {
  const denials: [right: NamedRight, isDenied: boolean][] = [
    ['modifying', !rights.modifying],
    ['printing', rights.printing === 'none'],
    ['copying', !rights.copying],
    ['annotating', !rights.annotating],
    ['fillingForms', !rights.fillingForms],
    ['assembly', rights.modifying && !rights.assembling],
  ];
  const denied = denials.flatMap(([right, isDenied]) => (isDenied ? t(RIGHT_NAMES[right]) : []));
  const last = denied.pop();
  const words = denied.length ? t('{join} et {x}', { join: denied.join(', '), x: last }) : last;
  return [
    words && t('L’auteur interdit : {x}.', { x: words }),
    rights.printing === 'low' && t('Impression en basse résolution seulement.'),
  ]
    .filter(Boolean)
    .join(' ');
}
