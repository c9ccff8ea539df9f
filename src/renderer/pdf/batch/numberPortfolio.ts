import { MOST_LEVELS, mayBePortfolio } from '../../../core/attachments/readPortfolio';
import type { FileOptions } from '../../../core/batch/options';
import { BUILTIN_PROFILES } from '../../../core/creationProfiles/builtinProfiles';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { describeLoadError } from '../opening/describeLoadError';
import type { FileInWork, ProcessWatch } from './fileInWork';
import { openAttached } from './openAttached';
import { type BatchResult, processPdf } from './processPdf';

interface PortfolioWatch extends ProcessWatch {
  /** Each PDF may need a password of its own. */
  unlocked(file: FileInWork, work: (file: FileInWork) => Promise<BatchResult>): Promise<BatchResult>;
}

/**
 * Does to each PDF within a portfolio what is chosen; the portfolio keeps them. Nothing for a file that is none, is
 * protected, or has no PDF: it is an ordinary one.
 */
export async function numberPortfolio(
  platform: Platform,
  { name, bytes }: FileInWork,
  options: FileOptions,
  watch: PortfolioWatch,
  level = 1,
): Promise<BatchResult | undefined> {
  if (!mayBePortfolio(bytes)) return undefined;
  const { signal, onStep } = watch;
  const attached = await openAttached(bytes, signal);
  try {
    // What can't be read here fails as an ordinary file.
    const pdfs = await attached.call('inPortfolio').catch(() => signal.throwIfAborted());
    if (!pdfs?.length) return undefined;
    const { security, signature, profile } = options;
    const content = { ...options, security: null, signature: null, ...(profile && { profile: contentOf(profile) }) };
    let [pageCount, count] = [0, 0];
    const missing: string[] = [];
    const inner: PortfolioWatch = {
      ...watch,
      numberPages: async pages => (await watch.numberPages?.(pages, false)) ?? 0,
    };

    for (const { rank, name } of pdfs) {
      onStep(t('Porte-documents : {name}…', { name }));
      const pdf = await attached.call('read', rank);
      if (!pdf) continue;
      const result =
        (level < MOST_LEVELS && (await numberPortfolio(platform, { name, bytes: pdf }, content, inner, level + 1))) ||
        (await watch
          .unlocked({ name, bytes: pdf }, file => processPdf(platform, file, content, inner))
          .catch(cause => {
            signal.throwIfAborted();
            throw new Error(t('« {name} » : {error}', { name, error: describeLoadError(cause) }), { cause });
          }));
      await attached.call('replace', rank, result.files[0] as Uint8Array);
      pageCount += result.pageCount;
      missing.push(...result.missing.map(error => t('« {name} » : {error}', { name, error })));
      count++;
    }
    if (count === 0) return undefined;
    await watch.numberPages?.(0);

    const written = await attached.call('save');
    const end: FileOptions = { output: 'pdf', security, signature, profile: profile && protectionOf(profile) };
    const closed =
      security || signature || profile?.security
        ? await processPdf(platform, { name, bytes: written, security: null }, end, watch)
        : { files: [written], notes: [], missing: [] };
    const note = t('porte-documents : {n} PDF numérotés à la suite', { n: count });
    if (options.redact) missing.push(t('seuls les PDF du porte-documents sont caviardés'));
    return {
      files: closed.files,
      pageCount,
      notes: [note, ...missing, ...closed.notes],
      missing: [...missing, ...closed.missing],
    };
  } finally {
    attached.end();
  }
}

const contentOf = (profile: CreationProfile) => ({ ...profile, security: null, web: false });

/** The portfolio's own pages stay as they are. */
const protectionOf = ({ name, security, web }: CreationProfile): CreationProfile => ({
  ...BUILTIN_PROFILES[0],
  name,
  security,
  web,
});
