import { activeCommands } from '../../../core/batch/activeCommands';
import { requireRights } from '../../../core/batch/building/openFile';
import { type FileOptions, PLAIN_BATCH, scanPrepActive } from '../../../core/batch/options';
import { type Conversion, isConversion, stemOf } from '../../../core/batch/outputs';
import { type BuildPass, EMPTY_PASS, passesOf, withRoomFirst } from '../../../core/batch/passes';
import type { BatchRange } from '../../../core/batch/range';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { profileOptions } from '../../../core/creationProfiles/profileOptions';
import { hasBates } from '../../../core/decorations/bates';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { readAuthor } from '../../state/comments/author';
import { orderFromKept } from '../building/keptBuilders';
import { encryptionOf } from '../opening/readSource';
import { unlessAborted } from '../workers/unlessAborted';
import { buildPass } from './buildPass';
import { convertToFiles, finalPdf } from './convertToFiles';
import type { FileInWork, FileWatch } from './fileInWork';
import type { PageWishes } from './readFilePages';
import { remakePages } from './remakePages';

export interface BatchResult {
  /** One, or one for each page. */
  files: Uint8Array[];
  pageCount: number;
  /** So many pages took a number. */
  numbered: number;
  /** What was done, and what wasn't, for the user. */
  notes: string[];
  /** Those of the notes that tell what a PDF lacks of what was asked. */
  missing?: string[];
  /** Opens a file that a profile protects, whose own passwords only the core knows. */
  password?: string | undefined;
}

export interface ProcessWatch extends FileWatch {
  /** How many pages have got their numbers before this file. Asked only when its pages get some, and may wait for others. */
  pagesBefore?(): Promise<number>;
}

/** A file that has gone through all passes of some options. */
interface Worked {
  file: FileInWork;
  pageCount: number;
  /** Absent as long as no page has got one. */
  numbered?: number;
  notes: string[];
  /** See `BatchResult`. */
  missing: string[];
}

/** Does to one PDF all that is chosen. It fails with the signal's reason after a stop. */
export async function processPdf(
  platform: Platform,
  file: FileInWork,
  options: FileOptions,
  watch: ProcessWatch,
): Promise<BatchResult> {
  watch.signal.throwIfAborted();
  const { output, profile } = options;
  // Pages taken out of a protected file are still open: they go through a build, which protects them.
  if (output === 'pdfcopy' && !file.security) return copied(file, watch);
  if (isConversion(output)) return converted(platform, file, output, options, watch);
  const worked = profile
    ? await workWithProfile(platform, file, options, profile, watch)
    : await workThrough(platform, file, options, watch);
  const { file: made, pageCount, numbered = pageCount, notes, missing } = worked;
  if (!options.signature) return { files: [made.bytes], pageCount, numbered, notes, missing, password: made.password };
  const { bytes, timestampError } = await signed(platform, made.bytes, options.signature, watch);
  if (options.web) notes.push(t('optimisation pour le Web non appliquée (signature)'));
  if (timestampError !== undefined) notes.push(t('signé sans horodatage : {x}', { x: timestampError }));
  return { files: [bytes], pageCount, numbered, notes };
}

/** As many builds as the order of the operations takes. Unless it is the end, the file stays open and has no standard. */
async function workThrough(
  platform: Platform,
  given: FileInWork,
  options: FileOptions,
  watch: ProcessWatch,
  isEnd = true,
): Promise<Worked> {
  const { output, headerFooter, scanPrep, ocr, redact } = options;
  const active = activeCommands(options);
  const isPrepared = scanPrepActive(scanPrep);
  const planned = passesOf(options.order, active, output === 'pdfimage' || output === 'mrc' ? output : undefined);
  const passes = options.shrink ? withRoomFirst(planned, isPrepared) : planned;
  // The pages of a file are made anew once it is open.
  if (passes[0]?.kind === 'pictures') passes.unshift(EMPTY_PASS);

  const worked: Worked = { file: given, pageCount: 0, notes: [], missing: [] };
  for (const [index, pass] of passes.entries()) {
    const { file, notes } = worked;
    if (pass.kind === 'pictures') {
      const { bytes, note } = await remakePages(file.bytes, output as 'pdfimage' | 'mrc', watch);
      worked.file = { ...file, bytes };
      notes.push(note);
      continue;
    }
    const has = (command: BuildPass['commands'][number]) => pass.commands.includes(command);
    const isNumbered = has('headerFooter') && !!headerFooter && hasBates(headerFooter);
    const wishes: Omit<PageWishes, 'toPdf'> = {
      ...(index === 0 && isPrepared && { scanPrep }),
      // Only who reads a scan knows which way up it is.
      ...((has('ocr') || (index === 0 && scanPrep?.orient)) && { language: ocr }),
      ...(has('redact') && { redact }),
    };
    const built = await buildPass(
      file,
      {
        options: { ...options, web: !!options.web && !options.signature },
        pass,
        isLast: isEnd && index === passes.length - 1,
        shrinks: !!options.shrink && has('headerFooter'),
        ...(has('stamp') && { author: await readAuthor(platform) }),
        ...(isNumbered && { pagesBefore: watch.pagesBefore }),
      },
      watch,
      Object.keys(wishes).length ? { ...wishes, toPdf: true } : undefined,
    );
    if (!built) continue;
    const { bytes, security, pageCount } = built;
    const isDecorated = file.isDecorated || has('headerFooter') || has('watermark');
    worked.file = { name: file.name, bytes, security, isDecorated };
    worked.pageCount = pageCount;
    if (has('headerFooter')) worked.numbered = pageCount;
    notes.push(...built.notes);
    worked.missing.push(...built.missing);
  }
  return worked;
}

/** The operations first, then what the profile asks, with the end that the user has chosen. */
async function workWithProfile(
  platform: Platform,
  given: FileInWork,
  { profile: _, ...options }: FileOptions,
  profile: CreationProfile,
  watch: ProcessWatch,
): Promise<Worked> {
  const { pdfa, standard, colorProfile, security, signature } = options;
  const runs = profileOptions(profile);
  const [last = PLAIN_BATCH] = runs.splice(-1);
  const own = pdfa || standard || security || signature ? null : profile.security;
  const isForWeb = !!options.web || !!last.web;
  // Nobody waits for a recognition whose result can't be protected.
  if (own) await platform.profileSecurity.check(own);
  const end: FileOptions = {
    ...last,
    ...{ pdfa, standard, colorProfile, security, signature },
    pdfua: !!options.pdfua || !!last.pdfua,
    web: isForWeb && !own,
  };

  const isIdle = options.output === 'pdf' && activeCommands(options).size === 0 && !scanPrepActive(options.scanPrep);
  const first = isIdle ? undefined : await workThrough(platform, given, options, watch, false);
  watch.onStep(t('Profil de création « {name} »…', { name: profile.name }));
  const notes = [...(first?.notes ?? []), t('profil « {name} »', { name: profile.name })];
  const missing = [...(first?.missing ?? [])];
  let file = first?.file ?? given;
  for (const run of runs) {
    const worked = await workThrough(platform, file, run, watch, false);
    file = worked.file;
    notes.push(...worked.notes);
    missing.push(...worked.missing);
  }
  const worked = await workThrough(platform, own ? { ...file, security: null } : file, end, watch);
  notes.push(...worked.notes);
  missing.push(...worked.missing);
  const made = { ...worked, ...first, file: worked.file, notes, missing };
  if (own) {
    watch.onStep(t('Protection…'));
    const { protect } = platform.profileSecurity;
    const { bytes, password, notForWeb } = await protect(made.file.bytes, own, isForWeb, watch.signal);
    made.file = { name: given.name, bytes, password };
    if (notForWeb) {
      notes.push(notForWeb);
      missing.push(notForWeb);
    }
  } else if (profile.security && !security) {
    const standardised = t('protection du profil non appliquée (norme d’échange)');
    if (signature) notes.push(t('protection du profil non appliquée (signature)'));
    else notes.push(pdfa ? t('protection du profil non appliquée (PDF/A)') : standardised);
  }
  return made;
}

async function copied({ name, bytes, password }: FileInWork, { signal }: FileWatch): Promise<BatchResult> {
  // Nobody has to open a file that stays as it is.
  const order = { type: 'count', password } as const;
  const pageCount = await orderFromKept<number>([[name, bytes]], order, { signal });
  return { files: [bytes], pageCount, numbered: pageCount, notes: [t('copié tel quel')] };
}

async function converted(
  platform: Platform,
  file: FileInWork,
  output: Conversion,
  options: FileOptions,
  watch: FileWatch,
): Promise<BatchResult> {
  await requireRights(await encryptionOf(file.bytes), file.password, { toPdf: false });
  const { bytes, pageCount, notes } = await finalPdf(file, options, watch);
  const choices = { title: stemOf(file.name), ocrAll: !!options.ocr && !!options.ocrAll };
  const made = await convertToFiles(platform, bytes, output, choices, watch);
  return { files: made.files, pageCount, numbered: pageCount, notes: [...notes, ...made.notes] };
}

async function signed(
  platform: Platform,
  pdf: Uint8Array,
  signature: NonNullable<FileOptions['signature']>,
  { signal, onStep }: FileWatch,
) {
  onStep(t('Signature…'));
  return unlessAborted(signal, platform.signing.signPdf({ ...signature, pdf }));
}

/** The file with these pages alone, by the numbers that it has now; itself when that is all of them. */
export async function selectedPages(
  file: FileInWork,
  range: BatchRange,
  toPdf: boolean,
  watch: FileWatch,
): Promise<FileInWork> {
  watch.onStep(t('Pages choisies…'));
  const asked = { options: PLAIN_BATCH, pass: EMPTY_PASS, isLast: false, range: { ...range, toPdf } };
  const built = await buildPass(file, asked, watch);
  return built ? { name: file.name, bytes: built.bytes, security: built.security } : file;
}
