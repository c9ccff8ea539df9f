import { allowsAnyChange, allowsChanges, neededRights } from '../../../core/comments/allowedChanges';
import { isProtected } from '../../../core/protection/security';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import type { DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { setStatus } from '../frame/status';
import { deletable } from '../selection';
import { documentState, followNotice } from './document';

/** The file whose restrictions are being shown. */
export const rightsDialog = defineSlice({ source: null as DocumentSource | null });

/** What they make could be printed, too. */
// biome-ignore format: a list
const CONVERT_COMMANDS: readonly CommandId[] = [
  'exportWord', 'exportExcel', 'exportPowerPoint', 'exportXps', 'exportWordForm', 'exportWordPerfect', 'exportRtf',
  'exportText', 'exportImages',
];

const COPY_COMMANDS: readonly CommandId[] = ['advancedEdit', ...CONVERT_COMMANDS];

/** Commands that leave out the file's own protection, or change it. */
// biome-ignore format: a list
const UNPROTECTED_COMMANDS: readonly CommandId[] = [
  'saveAsPdfA', 'exportMrc', 'protect', 'protectCertificates', 'removeProtection',
];

// biome-ignore format: a list
const ASSEMBLY_COMMANDS: readonly CommandId[] = [
  'add', 'rotateLeft', 'rotateRight', 'rotate180', 'rotatePages', 'insertBlank', 'duplicate', 'replacePages',
  'insertImages', 'toc', 'bookmarkFromSelection', 'bookmarkProperties', 'pageRange',
];

// biome-ignore format: a list
const MODIFYING_COMMANDS: readonly CommandId[] = [
  'advancedEdit',
  'applyRedactions', 'redactPages', 'redactStyle', 'attachFile', 'searchablePdf', 'searchablePdfSettings',
  'insertImage', 'editImageExternal', 'distributeForm', 'calculationOrder',
];

/**
 * The document can't be written: the author of one of its files forbids what was changed since it was opened, or any
 * change at all.
 */
export const savingDenied = derive(
  ({ get }) => [get(documentState).opened, get(documentState).snapshot, get(documentState).sources],
  (opened, present, sources) => {
    const restricted = sources.flatMap(({ rights }) => (rights && !rights.modifying ? rights : []));
    if (restricted.length === 0) return false;
    const needed = neededRights(opened, present);
    return !restricted.every(rights => allowsAnyChange(rights) && allowsChanges(rights, needed));
  },
);

/** The document gets a password when it is saved, or only some can open it. */
export const isEncrypted = derive(
  ({ get }) => [get(documentState).extras],
  ({ security, certificates }) => isProtected(security) || !!certificates,
);

/** A message, since no page shows that its protection has changed. */
export const changedProtection = ({ get }: Pick<AppWindow, 'get'>) =>
  get(isEncrypted)
    ? t('Protection appliquée : elle prendra effet à l’enregistrement.')
    : t('Protection retirée : le document sera enregistré sans mot de passe ni chiffrement.');

/** Once it is saved, nobody reads its pages without a password or a certificate. */
export const isLocked = derive(
  ({ get }) => [get(documentState).extras],
  ({ security, certificates }) => {
    const { scope } = certificates?.reopened ?? certificates ?? security ?? {};
    return !!(certificates || security?.userPassword) && scope !== 'attachments';
  },
);

export const PROTECTED_NOTICE = t('Signature impossible sur un PDF protégé : retirez la protection avant de signer.');

/** `label` names what the author of a file forbids. */
export const deniedNotice = (label: string) =>
  t('L’auteur de ce document n’autorise pas « {label} » (Protection › Lever les restrictions).', { label });

/** What the authors of the opened files forbid, as long as no owner's password has lifted it. The strictest counts. */
export const authorRights = derive(
  ({ get }) => [get(documentState).sources],
  sources => {
    const all = sources.flatMap(({ rights }) => rights ?? []);
    const restricted = all.length > 0;
    const copying = all.every(rights => rights.copying);
    const printing = all.every(rights => rights.printing !== 'none');
    const assemblyDenied = all.some(rights => !rights.assembling);
    const annotationDenied = all.some(rights => !rights.annotating);
    const fillingDenied = all.some(rights => !rights.fillingForms);
    const modificationDenied = all.some(rights => !rights.modifying);
    const denials: [holds: boolean, commands: readonly CommandId[]][] = [
      [restricted, UNPROTECTED_COMMANDS],
      [!copying, COPY_COMMANDS],
      [!printing, ['print', ...CONVERT_COMMANDS]],
      [assemblyDenied, ASSEMBLY_COMMANDS],
      [annotationDenied, ['importComments']],
      [fillingDenied, ['resetForm', 'importFormData']],
      [modificationDenied, MODIFYING_COMMANDS],
    ];
    const denied = new Set(denials.flatMap(([holds, commands]) => (holds ? commands : [])));
    return {
      restricted,
      copying,
      printing,
      lowResolution: all.some(rights => rights.printing === 'low'),
      assemblyDenied,
      annotationDenied,
      fillingDenied,
      modificationDenied,
      deniedByAuthor: (id: CommandId) => denied.has(id),
    };
  },
);

/** Whether the content of the pages may be changed. Says why not; `label` names what the user wants. */
export function mayModify(app: AppWindow, label: string): boolean {
  const isDenied = app.get(authorRights).modificationDenied;
  if (app.get(documentState).following) setStatus(app, followNotice);
  else if (isDenied) setStatus(app, deniedNotice(label));
  else return true;
  return false;
}

/** Whether the content of the pages may be taken out of them. Says why not. */
export function mayCopy(app: AppWindow): boolean {
  const { copying } = app.get(authorRights);
  if (!copying) setStatus(app, t('L’auteur de ce document interdit la copie de son contenu.'));
  return copying;
}

/** What that takes depends on what is selected. */
const deletionDenied = derive(
  ({ get }) => [get(authorRights), get(deletable)],
  ({ annotationDenied, modificationDenied, assemblyDenied }, kind = 'pages') =>
    kind === 'comment' ? annotationDenied : kind === 'pages' ? assemblyDenied : modificationDenied,
);

export const isDenied = ({ get }: AppWindow, id: CommandId) =>
  id === 'delete' ? get(deletionDenied) : get(authorRights).deniedByAuthor(id);
