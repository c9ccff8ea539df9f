import { formatDuration } from '../../shared/quantities';
import type { JournalLevel } from '../journal/journalLine';
import { errorOf, type ToolAnswer } from './toolAnswer';
import { ToolError, type ToolFailure } from './toolError';

type JournalText = [level: JournalLevel, category: string, text: string];

const CATEGORY = 'programme';
const LONGEST_REASON = 300;
const FAILURES: Readonly<Record<ToolFailure, string>> = {
  absent: 'programme d’aide introuvable',
  launch: 'lancement impossible',
  timeout: 'pas de réponse à temps',
  crash: 'arrêt brutal',
  output: 'réponse inattendue',
};

/** One run: its answer, or what was thrown. Arguments stay out, since they can hold names and passwords. */
export function toolJournalLine(command: string, outcome: ToolAnswer | Error, ms: number, file: string): JournalText {
  const run = `${file} ${command}`;
  const duration = formatDuration(ms);
  if (outcome instanceof ToolError)
    return ['AVERT', CATEGORY, `${run} · ${FAILURES[outcome.reason]} · ${duration} · ${outcome.message}`];
  if (outcome instanceof Error) return ['AVERT', CATEGORY, `${run} · ${outcome.message} · ${duration}`];

  const { code, data } = outcome;
  if (code === 0) return ['INFO', CATEGORY, `${run} · code 0 · ${duration}`];
  const reason = errorOf(data).slice(0, LONGEST_REASON) || '?';
  return ['AVERT', CATEGORY, `${run} · code ${code} (échec : ${reason}) · ${duration}`];
}

/** The end of a program that was kept open. */
export function toolEndLine(
  command: string,
  code: number | null,
  signal: string | null,
  ms: number,
  file: string,
): JournalText {
  const end = signal ? `arrêté (${signal})` : `code ${code ?? '?'}`;
  return [signal || code === 0 ? 'INFO' : 'AVERT', CATEGORY, `${file} ${command} · ${end} · ${formatDuration(ms)}`];
}

export const toolHeldLine = (command: string, ms: number, file: string): JournalText => [
  'AVERT',
  CATEGORY,
  `${file} ${command} · lancement retenu ${formatDuration(ms)} par Windows (antivirus ou contrôle du programme)`,
];
