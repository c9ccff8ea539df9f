import type { FileOptions } from '../../../core/batch/options';
import { isConversion, outputName, stemOf } from '../../../core/document/outputs';
import {
  arrivedOptions,
  requireProfile,
  requireSequence,
  sequenceNotes,
  type WatchChoices,
} from '../../../core/watchFolder/arrivedOptions';
import { watchPlain } from '../../../core/watchFolder/watchBatchOptions';
import type { WatchSettings } from '../../../core/watchFolder/watchSettings';
import { inOneLine } from '../../../shared/plainName';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import type { Platform } from '../../platform/platform';
import { applyProfile } from '../batch/applyProfile';
import { checkPdf } from '../batch/checkPdf';
import type { ProcessWatch } from '../batch/fileInWork';
import { processPdf } from '../batch/processPdf';
import { withPassword } from '../batch/withPassword';
import { type ArrivedPdf, arrivedPdf } from './arrivedPdf';
import { leftBehind } from './leftBehind';
import type { OfficeAhead } from './officeAhead';
import { refuseGiants } from './refuseGiants';
import { MINUTE, withinTime } from './withinTime';
import { writeResults } from './writeResults';

export interface WatchContext extends ProcessWatch, WatchChoices {
  /** Of `officeAhead`, one for all files. Without it each Office document starts its program. */
  office?: OfficeAhead;
}

/** Recognition and the like tell each page. */
const LONGEST_SILENCE = 15 * MINUTE;

/**
 * Makes of a file that has arrived what the settings say, and writes it into their output folder. It always ends. Fails
 * with a sentence for the user.
 */
export async function convertWatched(
  platform: Platform,
  file: FileReference,
  settings: WatchSettings,
  context: WatchContext,
): Promise<{ written: string[]; notes: string[]; missing: string[] }> {
  requireSequence(settings, context);
  const pdf = await arrivedPdf(platform, file, context);
  const isPlain = watchPlain(settings) && !pdf.archive;
  const options = arrivedOptions(settings, context, pdf);
  const tooLong = () => t('le traitement n’avance plus : il a été arrêté');
  const { files, notes, missing } = await withinTime(context, LONGEST_SILENCE, tooLong, async watch => {
    const isCopied = options.output === 'pdfcopy';
    if (!isPlain && !isCopied) {
      await refuseGiants(pdf, options, watch.signal);
      const left = isConversion(options.output) ? await leftBehind(pdf, watch.signal) : [];
      const made = await processOpen(platform, pdf, options, { ...watch, numberPages: context.numberPages });
      return { ...made, notes: [...made.notes, ...left], missing: [...made.missing, ...left] };
    }
    if (!pdf.isMade) await checkPdf(pdf, watch.signal);
    if (isCopied || !pdf.isMade)
      return { files: [pdf.bytes], notes: isCopied ? [t('copié tel quel')] : [], missing: [] };
    const { bytes, missing } = await applyProfile(platform, pdf, requireProfile(context.profile), watch);
    return { files: [bytes], notes: missing, missing };
  });
  const name = outputName(soundName(pdf.name), options.output);
  const written = await writeResults(platform, settings.output, name, files, context);
  const before = [...pdf.missing, ...sequenceNotes(context.sequence)];
  return { written, notes: [...before, ...notes], missing: [...before, ...missing] };
}

/** In bytes. Disks take 255, and the numbers of a page and of a twin may follow. */
const LONGEST_NAME = 200;

/** Strangers have given it. */
function soundName(name: string) {
  const bytes = new TextEncoder().encode(inOneLine(stemOf(name)));
  // As a stream, it leaves out a letter cut in two.
  return `${new TextDecoder().decode(bytes.subarray(0, LONGEST_NAME), { stream: true })}.pdf`;
}

/** A locked file fails: nobody is there to give a password. */
const processOpen = (platform: Platform, { name, bytes }: ArrivedPdf, options: FileOptions, watch: ProcessWatch) =>
  withPassword({ name, bytes }, { ...watch, ask: createQueue(), wait: answer => answer }, file =>
    processPdf(platform, file, options, watch),
  );
