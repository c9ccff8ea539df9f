import { activeCommands } from '../../../core/batch/activeCommands';
import { type FileOptions, PLAIN_BATCH, scanPrepActive } from '../../../core/batch/options';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { profileOptions } from '../../../core/creationProfiles/profileOptions';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { type BuiltInPasses, buildInPasses } from './buildInPasses';
import type { FileInWork, ProcessWatch } from './fileInWork';

/** The operations first, then what the profile asks, with the end that the user has chosen. */
export async function buildWithProfile(
  platform: Platform,
  given: FileInWork,
  { profile: _, ...options }: FileOptions,
  profile: CreationProfile,
  givenWatch: ProcessWatch,
): Promise<BuiltInPasses> {
  let before: Promise<number> | undefined;
  /** The profile may number the same pages once more. */
  const numberPages: ProcessWatch['numberPages'] = async (...pages) => {
    before ??= givenWatch.numberPages?.(...pages);
    return (await before) ?? 0;
  };
  const watch = { ...givenWatch, numberPages };
  const { pdfa, standard, colorProfile, security, signature } = options;
  const runs = profileOptions(profile);
  const [last = PLAIN_BATCH] = runs.splice(-1);
  const own = pdfa || standard || security || signature ? null : profile.security;
  const isForWeb = !!options.web || !!last.web;
  // Nobody waits for a recognition whose result can't be protected.
  if (own) await platform.profileSecurity.check(own);
  const end: FileOptions = {
    ...last,
    pdfa,
    standard,
    colorProfile,
    security,
    signature,
    pdfua: !!options.pdfua || !!last.pdfua,
    web: isForWeb && !own,
  };

  const isIdle = options.output === 'pdf' && activeCommands(options).size === 0 && !scanPrepActive(options.scanPrep);
  const first = isIdle ? undefined : await buildInPasses(platform, given, options, watch, false);
  watch.onStep(t('Profil de création « {name} »…', { name: profile.name }));
  const notes = [...(first?.notes ?? []), t('profil « {name} »', { name: profile.name })];
  const missing = [...(first?.missing ?? [])];
  let file = first?.file ?? given;
  for (const run of runs) {
    const worked = await buildInPasses(platform, file, run, watch, false);
    file = worked.file;
    notes.push(...worked.notes);
    missing.push(...worked.missing);
  }
  const worked = await buildInPasses(platform, own ? { ...file, security: null } : file, end, watch);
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
    const unsigned = pdfa ? t('protection du profil non appliquée (PDF/A)') : standardised;
    const open = signature ? t('protection du profil non appliquée (signature)') : unsigned;
    notes.push(open);
    missing.push(open);
  }
  return made;
}
