import { createReadStream } from 'node:fs';
import { french } from '../../core/i18n';
import { isRecord } from '../../shared/json';
import { t } from '../i18n';
import { fingerprint } from '../saving/interruptedRewrites';
import type { RunTool } from '../tools/runTool';
import { errorOf, type ToolAnswer } from '../tools/toolAnswer';
import { ToolError } from '../tools/toolError';
import { compareVersions } from './versions';

/** Windows reads the whole file. */
const SIGNATURE_TIMEOUT = 60_000;

/** What an installer must be. */
export interface Expected {
  publisher: string;
  version: string;
}

export type Refusal = keyof typeof REFUSALS;

export interface InstallerVerdict {
  refused?: Refusal;
  /** Why, for the journal. */
  reason?: string;
  /** The user is leaving Windows, which would stop an installer halfway. */
  sessionEnds?: boolean;
}

/** Asks Windows whether the file is what the maker has signed, as the version that is expected. */
export async function checkInstaller(
  runTool: RunTool,
  file: string,
  expected: Expected,
  signal?: AbortSignal,
): Promise<InstallerVerdict> {
  try {
    const options = { timeout: SIGNATURE_TIMEOUT, givesWay: true, ...(signal && { signal }) };
    return signatureVerdict(await runTool('signature', ['--fichier', file], options), expected);
  } catch (error) {
    if (error instanceof ToolError) return { refused: 'unchecked', reason: error.message };
    throw error;
  }
}

export function signatureVerdict({ code, data }: ToolAnswer, expected: Expected): InstallerVerdict {
  if (code !== 0 || !isRecord(data)) {
    return { refused: 'unchecked', reason: `ostrel-outils signature : ${errorOf(data) || 'réponse illisible'}` };
  }
  const sessionEnds = data.sessionEnds === true;
  const { publisher = '', subject = '', version = '' } = data;
  if (data.trusted !== true) {
    const reason = `signature absente ou non valide (WinVerifyTrust ${data.code ?? '?'})`;
    return { refused: 'signature', reason, sessionEnds };
  }
  if (publisher !== expected.publisher) {
    return { refused: 'signature', reason: `signé par « ${publisher} » (${subject})`, sessionEnds };
  }
  // An older one is signed too, and may have faults that are known by now.
  if (compareVersions(String(version), expected.version) !== 0) {
    return { refused: 'version', reason: `version « ${version} » au lieu de ${expected.version}`, sessionEnds };
  }
  return { sessionEnds };
}

/** By which a file that was checked is known again. */
export const hashOf = (file: string) => fingerprint(createReadStream(file, { highWaterMark: 1 << 20 }));

const REFUSALS = {
  unchecked: french(
    'Mise à jour non installée : la signature de l’installeur n’a pas pu être vérifiée. Rien n’a été installé.',
  ),
  signature: french('Mise à jour refusée : l’installeur reçu n’est pas signé par {publisher}. Rien n’a été installé.'),
  version: french(
    'Mise à jour refusée : l’installeur reçu n’est pas celui de la version {version}. Rien n’a été installé.',
  ),
  changed: french('Mise à jour refusée : l’installeur a été modifié depuis son contrôle. Rien n’a été installé.'),
};

export const refusalText = (refusal: Refusal, { publisher, version }: Expected) =>
  t(REFUSALS[refusal], { publisher, version });
