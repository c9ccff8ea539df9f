import type { PrinterAction, PrinterChangeResult } from '../../../bridge/virtualPrinter';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import type { ToolAnswer } from '../../tools/toolAnswer';
import { obstacleText } from './obstacleText';

/** What became of an installation that needs the rights of an administrator: how it ended, if the user let it begin. */
export type ElevationOutcome = { refused: true } | { exit: number | undefined };

export function elevationFromTool({ code, data }: Pick<ToolAnswer, 'code' | 'data'>): ElevationOutcome | undefined {
  if (code !== 0 || !isRecord(data)) return undefined;
  if (data.refused === true) return { refused: true };
  return { exit: typeof data.exit === 'number' ? data.exit : undefined };
}

export function changeMessage(action: PrinterAction, outcome: ElevationOutcome | undefined): PrinterChangeResult {
  const installs = action === 'install';
  const failed = (message: string) => ({ ok: false, message });
  if (outcome && 'refused' in outcome) return failed(t('Autorisation refusée : rien n’a été changé.'));
  switch (outcome?.exit) {
    case 0:
      return {
        ok: true,
        message: installs
          ? t('L’imprimante « Ostrel PDF » est installée.')
          : t('L’imprimante « Ostrel PDF » est retirée.'),
      };
    case 2:
      return failed(t('Les droits administrateur sont nécessaires.'));
    default:
      return failed(
        obstacleText(outcome?.exit) ??
          (installs
            ? t('Installation impossible. Détails dans C:\\ProgramData\\Ostrel PDF\\imprimante.log.')
            : t('Retrait impossible. Détails dans C:\\ProgramData\\Ostrel PDF\\imprimante.log.')),
      );
  }
}
