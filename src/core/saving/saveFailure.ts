import { fileName, folderOf } from '../../shared/fileName';
import { reasonOf } from '../../shared/reasonOf';
import { french, t } from '../i18n';
import type { FileVersion } from './fileVersion';

/** Why a file could not be written; `writeFailureText` tells each to the user. */
export type SaveCause =
  /** Held by another program. */
  | 'locked'
  | 'readOnly'
  /** No right to write or replace the file. */
  | 'rights'
  | 'diskFull'
  | 'folderMissing'
  /** A network folder does not answer. */
  | 'network'
  | 'nameTooLong'
  /** The page could not prepare the document. */
  | 'memory'
  /** Somebody else has written the file since, or it is no longer where it was. */
  | 'changed'
  | 'fileGone'
  /** Another tab has the file open: of the same window, or of another one. */
  | 'inOtherTab'
  | 'inOtherWindow'
  /** A copy can't take the place of the document that it is made of. */
  | 'inThisTab'
  /** Content or target were refused before anything was written. */
  | 'invalid'
  | 'other';

export interface WriteFailure {
  cause: SaveCause;
  path: string;
  /** Where the copy of the former file is, when it could not be put back. */
  backup?: string;
  /** What is there instead of the file that was to be replaced. */
  found?: FileVersion;
}

/** The core's answer to a page that saves a document. */
export type SaveOutcome =
  /** How many times the file was put in place, whether it was rewritten where it lies, and what it is now. */
  { ok: true; attempts: number; inPlace: boolean; version: FileVersion } | ({ ok: false; code: string } & WriteFailure);

/** A page's error for a failed save; its message is for the user. */
export class SaveFailure extends Error {
  override readonly name = 'SaveFailure';
  readonly reason: SaveCause;
  readonly code: string;
  readonly location: string;
  readonly backup?: string;
  readonly found?: FileVersion;

  constructor(outcome: SaveOutcome & { ok: false }) {
    super(writeFailureText(outcome));
    this.reason = outcome.cause;
    this.code = outcome.code;
    this.location = outcome.path;
    if (outcome.backup) this.backup = outcome.backup;
    if (outcome.found) this.found = outcome.found;
  }
}

const CAUSES: Readonly<Record<string, SaveCause>> = {
  EBUSY: 'locked',
  ETXTBSY: 'locked',
  EPERM: 'rights',
  EACCES: 'rights',
  EROFS: 'rights',
  ENOSPC: 'diskFull',
  EDQUOT: 'diskFull',
  ENOENT: 'folderMissing',
  ENOTDIR: 'folderMissing',
  ENAMETOOLONG: 'nameTooLong',
  EISDIR: 'invalid',
  ENETUNREACH: 'network',
  ENETDOWN: 'network',
  EHOSTUNREACH: 'network',
  EHOSTDOWN: 'network',
  ECONNRESET: 'network',
  ECONNABORTED: 'network',
  ECONNREFUSED: 'network',
  ENOTCONN: 'network',
  ETIMEDOUT: 'network',
  ESTALE: 'network',
  EPIPE: 'network',
};
/** What a server that has gone away looks like: a missing folder, or a failure without a name. */
const LOST_SERVER = new Set(['ENOENT', 'ENOTDIR', 'EIO', 'UNKNOWN']);

export function causeOfCode(code: string, path: string): SaveCause {
  if (isNetworkPath(path) && LOST_SERVER.has(code)) return 'network';
  return Object.hasOwn(CAUSES, code) ? (CAUSES[code] ?? 'other') : 'other';
}

/** Two separators and a server's name; "\\?\" and "\\.\" begin paths of this computer. */
export const isNetworkPath = (path: string) => /^[\\/]{2}[^\\/?.]/.test(path);

/** What happened and what to do about it. */
export function writeFailureText({ cause, path, backup }: WriteFailure): string {
  const text = t(CAUSE_TEXTS[cause] ?? CAUSE_TEXTS.other, { name: fileName(path), folder: folderOf(path) || path });
  return backup ? `${text} ${t('Le fichier d’origine a été mis de côté ici : {backup}', { backup })}` : text;
}

const CAUSE_TEXTS: Readonly<Record<SaveCause, string>> = {
  locked: french(
    '« {name} » est ouvert dans un autre programme (lecteur PDF, Word, synchronisation OneDrive, antivirus…). Fermez-le dans ce programme, puis réessayez.',
  ),
  readOnly: french(
    '« {name} » est en lecture seule : il ne peut pas être remplacé. Enregistrez sous un autre nom, ou retirez « Lecture seule » dans ses propriétés (clic droit sur le fichier › Propriétés).',
  ),
  rights: french(
    'Vous n’avez pas le droit d’écrire « {name} » dans « {folder} ». Enregistrez dans un autre dossier (Documents, par exemple), ou demandez ce droit à votre service informatique.',
  ),
  diskFull: french('Le disque de « {folder} » est plein : libérez de la place, ou enregistrez sur un autre disque.'),
  folderMissing: french(
    'Le dossier « {folder} » est introuvable : il a été déplacé ou supprimé, ou le lecteur (clé USB, lecteur réseau) n’est plus branché.',
  ),
  network: french(
    'Le dossier réseau « {folder} » ne répond pas : vérifiez la connexion au réseau ou au serveur, puis réessayez.',
  ),
  nameTooLong: french(
    'Le nom ou l’emplacement de « {name} » est trop long : choisissez un nom plus court ou un dossier moins profond.',
  ),
  memory: french(
    'La mémoire de l’ordinateur ne suffit pas pour préparer ce très gros document. Fermez d’autres documents ou programmes, puis réessayez ; vous pouvez aussi enregistrer une partie des pages (Pages › Extraire).',
  ),
  changed: french('« {name} » a changé sur le disque entre-temps. Il n’a pas été remplacé.'),
  fileGone: french('« {name} » n’est plus dans « {folder} » : il a été supprimé, déplacé ou renommé entre-temps.'),
  inOtherTab: french(
    '« {name} » est ouvert dans un autre onglet de cette fenêtre. Fermez cet onglet, puis réessayez, ou enregistrez sous un autre nom.',
  ),
  inOtherWindow: french(
    '« {name} » est ouvert dans une autre fenêtre. Fermez-y cet onglet, puis réessayez, ou enregistrez sous un autre nom.',
  ),
  inThisTab: french('Ce fichier est celui du document ouvert : donnez un autre nom à la copie.'),
  invalid: french(
    'Le fichier préparé pour « {name} » n’a pas passé le contrôle avant l’écriture : rien n’a été écrit.',
  ),
  other: french('« {name} » n’a pas pu être écrit.'),
};

/** The page could not reserve what a document needs; each engine limit has a sentence of its own. */
export function isOutOfMemory(error: unknown): boolean {
  const message = reasonOf(error);
  if (/out of memory/i.test(message)) return true;
  return (
    error instanceof RangeError &&
    /allocation failed|invalid (array|typed array|array buffer|string) length/i.test(message)
  );
}
