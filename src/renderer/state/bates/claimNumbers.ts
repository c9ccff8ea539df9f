import { jobRepeated } from '../../../core/bates/jobRepeated';
import { type BatesResume, type BatesResumes, resumeAfter } from '../../../core/bates/resume';
import { continueBates } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { loadResume, saveResume } from './resume';

const LOCK = 'ostrel.bates.numeros';

/** Whoever takes numbers does so alone, in all tabs: what he reads of the others holds until his own are kept. */
export const takeAlone = <Result>(work: () => Promise<Result>): Promise<Result> =>
  navigator.locks.request(LOCK, {}, work);

const isSame = (a: BatesResume | undefined, b: BatesResume | undefined) => a?.date === b?.date && a?.start === b?.start;

/**
 * Gives a run its numbers, file by file: others, such as the watched folder, may take some of the same series meanwhile, and
 * no number is given twice. They are kept under each of `names`. `known` is what others had given when the user chose where
 * to begin.
 */
export function claimNumbers(names: readonly string[], settings: HeaderFooterSettings, known: BatesResumes) {
  let previous: BatesResumes | undefined;
  /** What this run has last kept. Others may do so in the same moment. */
  let own: BatesResume | undefined;
  /** How many pages have their numbers once all those of others are counted. */
  let least = 0;

  async function save(resumeOf: (name: string) => BatesResume | undefined) {
    for (const name of names) await saveResume(name, resumeOf(name));
  }
  return {
    /** For so many pages, of which the first should follow `from` others. Answers how many it follows. */
    claim: (from: number, pages: number) =>
      takeAlone(async () => {
        const now = await loadResume();
        previous ??= now;
        const others = [...now].filter(([name, resume]) => !isSame(resume, own) && !isSame(resume, known.get(name)));
        const [, other] = jobRepeated(continueBates(settings, from), new Map(others)) ?? [];
        if (other) least = other.start - settings.bates.start;
        const before = Math.max(from, least);
        const resume = resumeAfter(settings, before + pages);
        await save(() => resume);
        own = resume;
        return before;
      }),
    /**
     * After a stop, the last ones may be free again, unless others have gone on behind them. `last` stands on a page; without
     * any, that of the job before does.
     */
    end: (used: number, last?: string) =>
      takeAlone(async () => {
        const now = await loadResume();
        if (!previous || names.some(name => !isSame(now.get(name), own))) return;
        await save(name => {
          const before = previous?.get(name);
          if (least > used) return resumeAfter(settings, least);
          return used ? resumeAfter(settings, used, last ?? before?.last ?? '') : before;
        });
        // A failure leaves what is kept, which no job gives again.
      }).catch(() => {}),
  };
}
