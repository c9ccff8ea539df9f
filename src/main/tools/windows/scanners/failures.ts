import { french } from '../../../../core/i18n';

const WIA = 0x80210000;
export const NO_PAPER = WIA + 0x03;
export const NO_DEVICE = WIA + 0x15;
const [BUSY, WARMING_UP] = [WIA + 0x06, WIA + 0x07];
const PAUSE_MS = 500;
const LONGEST_WAIT_MS = 60_000;

const JAM = french('Bourrage papier : retirez la feuille coincée dans le scanner, puis recommencez.');
const MISFEED = french(
  'Le scanner n’a pas pu prendre la feuille suivante, ou en a pris plusieurs à la fois : remettez le paquet en place, puis recommencez.',
);
const LOST = french('Le scanner ne répond pas : vérifiez qu’il est branché et allumé.');
const TAKEN = french(
  'Le scanner est occupé, peut-être par un autre programme ou un autre poste. Réessayez dans un instant.',
);
const WAITS = french('Le scanner attend une intervention : regardez son écran ou ses voyants, puis recommencez.');
const OPEN = french('Le capot du scanner est ouvert : fermez-le, puis recommencez.');

const SENTENCES = new Map([
  [0x02, JAM],
  [0x04, MISFEED],
  [0x05, LOST],
  [0x06, TAKEN],
  [0x07, TAKEN],
  [0x08, WAITS],
  [0x0a, LOST],
  [0x0d, TAKEN],
  [0x16, OPEN],
  [0x20, MISFEED],
]);

export const codeOf = (error: unknown): number => Number(Object(error).code ?? 0);

/** What the user can do about it; what only the driver understands stays in its own words. */
export function explained(cause: unknown) {
  const sentence = SENTENCES.get(codeOf(cause) - WIA);
  return sentence ? new Error(sentence, { cause }) : cause;
}

/** Asks a scanner again that is still busy with its last page, or with its start. */
export async function whenReady<Result>(ask: () => Result): Promise<Result> {
  for (let waited = 0; ; waited += PAUSE_MS) {
    try {
      return ask();
    } catch (error) {
      const code = codeOf(error);
      if (code === NO_PAPER || code === NO_DEVICE) throw error;
      if ((code !== BUSY && code !== WARMING_UP) || waited >= LONGEST_WAIT_MS) throw explained(error);
      await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
    }
  }
}
