import { french } from '../i18n';

/** The operations that the user can put into an order of his own, in the usual one. */
export const BATCH_COMMAND_LABELS = {
  ocr: french('Reconnaître le texte (OCR)'),
  redact: french('Rechercher et caviarder'),
  applyMarks: french('Appliquer les biffures'),
  insertPages: french('Insérer des pages'),
  headerFooter: french('En-tête et pied de page'),
  watermark: french('Filigrane'),
  overlay: french('Papier à en-tête'),
  stamp: french('Apposer un tampon'),
  grayscale: french('Niveaux de gris'),
  removeTags: french('Supprimer les balises'),
  sanitize: french('Nettoyer le document'),
  optimize: french('Réduire la taille'),
} as const;

export type BatchCommand = keyof typeof BATCH_COMMAND_LABELS;

export const DEFAULT_BATCH_ORDER = Object.keys(BATCH_COMMAND_LABELS) as BatchCommand[];

/** A build does these to the pages, in this order. */
export const BUILD_COMMANDS = [
  'ocr',
  'redact',
  'applyMarks',
  'insertPages',
  'headerFooter',
  'watermark',
  'overlay',
  'stamp',
] as const satisfies readonly BatchCommand[];
export type BuildCommand = (typeof BUILD_COMMANDS)[number];
/** A build does these to the document that comes out of it. */
export type DocumentCommand = Exclude<BatchCommand, BuildCommand>;

export const isBuild = (command: BatchCommand): command is BuildCommand =>
  (BUILD_COMMANDS as readonly BatchCommand[]).includes(command);

/** As it was stored, perhaps by a program that knew other commands. */
type StoredOrder = readonly string[] | null | undefined;

/** All commands, each once. Those that are missing come after the one that they usually follow. */
export function normalizeOrder(order: StoredOrder): BatchCommand[] {
  const known = new Set<string>(DEFAULT_BATCH_ORDER);
  const result = [...new Set(order)].filter(id => known.has(id)) as BatchCommand[];
  for (const [place, command] of DEFAULT_BATCH_ORDER.entries()) {
    if (result.includes(command)) continue;
    const before = DEFAULT_BATCH_ORDER.slice(0, place).findLast(other => result.includes(other));
    result.splice(before ? result.indexOf(before) + 1 : 0, 0, command);
  }
  return result;
}

export const activeInOrder = (order: StoredOrder, active: ReadonlySet<BatchCommand>) =>
  normalizeOrder(order).filter(command => active.has(command));

export const isDefaultOrder = (order: StoredOrder, active: ReadonlySet<BatchCommand>) =>
  String(activeInOrder(order, active)) === String(activeInOrder(null, active));

/** Changes places with the next active command above (-1) or below (1). Those that are not active stay where they are. */
export function moveCommand(
  order: StoredOrder,
  active: ReadonlySet<BatchCommand>,
  command: BatchCommand,
  delta: -1 | 1,
): BatchCommand[] {
  const all = normalizeOrder(order);
  const shown = activeInOrder(order, active);
  const at = shown.indexOf(command);
  const other = at < 0 ? undefined : shown[at + delta];
  if (!other) return all;
  return all.with(all.indexOf(command), other).with(all.indexOf(other), command);
}
