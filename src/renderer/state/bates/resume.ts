import type { BatesResume, BatesResumes } from '../../../core/bates/resume';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';
import { writeStoredJson } from '../storage/storage';

const RESUME_KEY = 'ostrel.bates.suite';

type PlanResume = [plan: string, resume: BatesResume];

/**
 * The database is on the disk when a change has ended, whatever becomes of the program. The storage of settings gets there
 * seconds later: it has a copy, for a database that is lost.
 */
const resumes = largeShelf<PlanResume>({
  key: RESUME_KEY,
  record: 'bates.suite',
  async reader() {
    const { readResumes } = await import('../../../core/bates/resume');
    return stored => [...readResumes(Array.isArray(stored) ? Object.fromEntries(stored) : stored)];
  },
  notKept: x => t('le numéro suivant n’a pas pu être gardé : {x}', { x }),
  forget() {},
});

/** Where the next job of each plan begins, by its name; empty for jobs without a plan. */
export const loadResume = async (): Promise<BatesResumes> => new Map(await resumes.load());

/**
 * Where the next job of a plan begins, in a component, which is drawn again when a job has changed it, also in another
 * tab.
 */
export function useResume(plan: string): BatesResume | undefined {
  return resumes.useEntries().find(([name]) => name === plan)?.[1];
}

/** Keeps where a plan goes on for good. Fails with a sentence when it can't be kept. */
export async function saveResume(plan: string, resume: BatesResume | undefined) {
  let kept: readonly PlanResume[] = [];
  await resumes.change(entries => {
    const others = entries.filter(([name]) => name !== plan);
    kept = resume ? [...others, [plan, resume]] : others;
    return kept;
  });
  writeStoredJson(RESUME_KEY, Object.fromEntries(kept));
}
