/*
 * Narrows the chosen options to the commands that have an effect on the wanted output, kept in the
 * default order.
 */
import { isPdfOutput } from '../document/outputs';
import { needsTags } from '../metadata/standard';
import { type BatchCommand, DEFAULT_BATCH_ORDER } from './batchCommands';
import type { FileOptions } from './options';

/** What is chosen, and applies to what the files become. */
export function activeCommands(options: FileOptions): Set<BatchCommand> {
  const toPdf = isPdfOutput(options.output);
  // Without PDF output only OCR can remain, and then only while ocrAll is off.
  const applies = (command: BatchCommand) =>
    command === 'ocr' ? toPdf || !options.ocrAll : toPdf && !(command === 'removeTags' && needsTags(options));
  return new Set(DEFAULT_BATCH_ORDER.filter(command => options[command] && applies(command)));
}
