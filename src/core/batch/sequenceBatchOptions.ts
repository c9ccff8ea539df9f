import type { CreationProfile } from '../creationProfiles/profile';
import { isConversion, isPdfOutput } from '../document/outputs';
import { filledCriteria } from '../search/criteria';
import { type BatchOptions, type BatchRedaction, scanPrepActive } from './options';
import type { BatchChoices, SequenceSettings } from './sequence';

/** What is chosen anew for each run. */
export type OwnChoices = Partial<Pick<BatchChoices, 'security' | 'signature'>>;

/** What the settings ask of a run. A choice that the output doesn't allow is left out, and keeps its value in the settings. */
export function sequenceBatchOptions(
  settings: SequenceSettings,
  profiles: readonly CreationProfile[],
  { security = null, signature = null }: OwnChoices = {},
): BatchOptions {
  const { output, order, prefix, suffix, overwrite } = settings;
  const shared = { output, order, prefix, suffix, overwrite };
  if (output === 'pdfcopy') return shared;
  const { ocr, scanPrep, profileId } = settings;
  // A page's text tells which way is up.
  const preparation = { ...scanPrep, orient: scanPrep.orient && !!ocr };
  const scanned = { ...shared, ocr, scanPrep: scanPrepActive(preparation) ? preparation : null };
  if (isConversion(output)) return { ...scanned, ocrAll: !!ocr && settings.ocrAll, combine: settings.combineOther };

  const { insertPages, headerFooter, watermark, overlay, stamp, sanitize, optimize } = settings;
  const { applyMarks, grayscale, web } = settings;
  const isLayered = output === 'mrc';
  const pdfa = isLayered ? null : settings.pdfa;
  const standard = isLayered || pdfa ? null : settings.standard;
  const pdfua = output === 'pdf' && settings.pdfua;
  return {
    ...scanned,
    redact: redactionOf(settings),
    applyMarks,
    insertPages,
    headerFooter,
    watermark,
    overlay,
    stamp,
    sanitize,
    optimize,
    grayscale,
    web,
    pdfa,
    standard,
    pdfua,
    combine: settings.combine && !isLayered,
    removeTags: settings.removeTags && !pdfua,
    colorProfile: pdfa || standard ? null : settings.colorProfile,
    profile: profiles.find(({ id }) => id === profileId) ?? null,
    security,
    signature: security ? null : signature,
  };
}

const partsOf = (typed: string, separator: RegExp) => typed.split(separator).flatMap(part => part.trim() || []);

/** Null for one that looks for nothing. */
function redactionOf({ redact }: SequenceSettings): BatchRedaction | null {
  const { on, patterns, text, advanced } = redact;
  const [terms, masks] = [partsOf(redact.terms, /[;\n]/), partsOf(redact.masks, /;/)];
  if (!on || terms.length + masks.length + patterns.length === 0) return null;
  const criteria = advanced ? filledCriteria(redact.criteria) : [];
  return { terms, patterns, masks, text: text.trim(), ...(criteria.length > 0 && { criteria }) };
}

/** Whether redaction is on, and would look for nothing. */
export const lacksRedaction = (settings: SequenceSettings) =>
  isPdfOutput(settings.output) && settings.redact.on && !redactionOf(settings);
