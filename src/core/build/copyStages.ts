// What few copies need is loaded with its first use.
import { codecOr } from '../pictures/imageCodec';
import { isProtected } from '../protection/security';
import type { Build } from './build';

/**
 * `result.failedFields` is filled while the answers are written, so this has to come after the
 * form stages.
 */
export async function sanitized({ out, options: { sanitize, pictures }, result, step }: Build) {
  if (!sanitize) return;
  step('retrait des informations cachées');
  // The fonts of new text are not there yet.
  await out.flush();
  const { sanitizeDocument } = await import('../cleaning/sanitizeDocument');
  result.sanitized = await sanitizeDocument(out, sanitize, {
    failedFields: result.failedFields,
    pictures,
    onRefusal: reason => step(`lettres gardées par une police : ${reason}`),
  });
}

/**
 * The words come ready in `silences`; without them `result.silenced` stays unset.
 */
export async function silenced({ out, options: { silences }, result, step }: Build) {
  if (!silences) return;
  step('mots caviardés hors des pages');
  const { silenceWords } = await import('../redaction/silenceWords');
  result.silenced = silenceWords(out, silences);
}

/** The editor makes its tags of what it keeps in the pages. */
export async function forgottenEditing({ out, options: { sanitize } }: Build) {
  // Other kinds of cleaning leave the editor's tags alone: `metadata` alone decides.
  if (!sanitize?.metadata) return;
  const { forgetEditing } = await import('../cleaning/forgetEditing');
  forgetEditing(out);
}

/** A copy that keeps to a standard embeds its fonts itself, but too late for one that is to declare PDF/UA too. */
export async function embeddedFonts({ out, extras, options, step }: Build) {
  // PDF/UA always goes on from here, even with PDF/A. A mere wish for embedded fonts goes on only
  // when neither `pdfa` nor `standard` is set.
  if (!extras.pdfua && (!extras.embedFonts || options.pdfa || options.standard)) return;
  step('polices incorporées');
  // pdf-lib writes newly embedded fonts and pictures into the document only on a flush. Before it,
  // a search through the objects would miss them.
  await out.flush();
  const { embedMissingFonts } = await import('../systemFonts/embedMissingFonts');
  await embedMissingFonts(out);
  const { embedShown } = await import('../standards/fonts/mending/embedShown');
  const { inspect } = await import('../standards/inspection/inspection');
  // Inspected only now, so that the fonts embedded just above are seen.
  await embedShown(inspect(out));
}

export async function reduced({ out, options: { reduce, codec, onProgress }, result, step }: Build) {
  if (!reduce) return;
  step('réduction de la taille');
  await out.flush();
  const { reduceDocument } = await import('../reduction/reduceDocument');
  // Progress is counted in pictures here, and a caller without `onProgress` simply gets none.
  const onImage = (done: number, total: number) => onProgress?.(done, total, 'images');
  result.reduced = await reduceDocument(out, reduce, codec, onImage);
}

export async function grayed({ out, options: { isGray, codec, pictures, onProgress }, result, step }: Build) {
  if (!isGray) return;
  step('conversion en niveaux de gris');
  await out.flush();
  const { grayscaleDocument } = await import('../grayscale/grayscaleDocument');
  const onImage = (done: number, total: number) => onProgress?.(done, total, 'images');
  // `onImage` stands after the spread, so it wins over one that `pictures` may hold. A missing
  // codec goes through `codecOr` here, while reduction passes it on as it is.
  result.grayed = await grayscaleDocument(out, codecOr(codec), { ...pictures, onImage });
}

/**
 * Writes nothing into `result`; the document itself is all that changes.
 */
export async function coloured({ out, options: { colorProfile }, step }: Build) {
  if (!colorProfile) return;
  step('profil de couleur');
  await out.flush();
  const { applyColorProfile } = await import('../standards/colors/applyColorProfile');
  await applyColorProfile(out, colorProfile);
}

export async function archived({ out, extras, options: { pdfa, pictures, onProgress }, result, step }: Build) {
  if (!pdfa) return;
  step('mise aux normes PDF/A');
  // Shows 0 of 1 before the slow part begins, as this stage reports no steps in between.
  onProgress?.(0, 1, 'standard');
  await out.flush();
  const { archiveDocument } = await import('../standards/copies/archiveDocument');
  const report = await archiveDocument(out, pdfa, { pictures });
  // Read after the conversion and spread last, so both entries win over any of the same name in
  // the report. The protection is told from the extras, not from the output.
  const { signaturesRemoved } = result;
  result.pdfa = { ...report, protectionRemoved: isProtected(extras.security), signaturesRemoved };
}

export async function fitted({ out, options: { standard, pictures, onProgress }, result, step }: Build) {
  if (!standard) return;
  step(`mise aux normes ${standard.standard}`);
  onProgress?.(0, 1, 'standard');
  await out.flush();
  const { fitToStandard } = await import('../standards/copies/fitToStandard');
  // The failed fields go along, so the form must have been filled before.
  result.standard = await fitToStandard(out, standard, { pictures }, result.failedFields);
}
