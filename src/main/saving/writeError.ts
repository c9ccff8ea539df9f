import type { FileVersion } from '../../core/saving/fileVersion';
import { causeOfCode, type SaveCause } from '../../core/saving/saveFailure';

/** How far a write had come, in this order. Up to `verify` nothing but a temporary file has been touched. */
export type WriteStage = 'check' | 'folder' | 'temp' | 'write' | 'verify' | 'replace' | 'inPlace';

export interface WriteFacts {
  reason: SaveCause;
  /** Of the system, or "EBADPDF", "EVERIFY", "UNKNOWN". */
  code: string;
  stage: WriteStage;
  /** How often the new file was to take the old one's place. */
  attempts: number;
  /** Where the copy of the former file is, when it could not be put back. */
  backup?: string;
  /** What is there instead of the file that was to be replaced. */
  found?: FileVersion;
}

/** A file that was not written. Without a backup the former file is as it was. */
export class WriteError extends Error implements WriteFacts {
  override readonly name = 'WriteError';
  readonly reason: SaveCause;
  readonly code: string;
  readonly stage: WriteStage;
  readonly attempts: number;
  readonly backup?: string;
  readonly found?: FileVersion;

  constructor({ reason, code, stage, attempts, backup, found }: WriteFacts) {
    super(`${reason} (${code}, ${stage})`);
    this.reason = reason;
    this.code = code;
    this.stage = stage;
    this.attempts = attempts;
    if (backup) this.backup = backup;
    if (found) this.found = found;
  }
}

/** The failure of a file operation, as the failure of the write of this path. */
export function writeError(error: unknown, path: string, facts: Partial<WriteFacts> & { stage: WriteStage }) {
  if (error instanceof WriteError) return error;
  const code = codeOf(error);
  return new WriteError({ code, reason: causeOfCode(code, path), attempts: 0, ...facts });
}

export function codeOf(error: unknown): string {
  const code = (error as { code?: unknown } | null | undefined)?.code;
  return typeof code === 'string' && code ? code : 'UNKNOWN';
}

/** A failure that the system did not notice. */
export const codedError = (code: string, message: string) => Object.assign(new Error(message), { code });
