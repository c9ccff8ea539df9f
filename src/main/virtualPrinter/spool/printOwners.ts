/** A job of the printer, as the system's queue lists it. */
export interface SpoolJob {
  id: number;
  document: string;
  /** Perhaps with a domain before it. */
  user: string;
  printed: boolean;
}

/** A print in the folder into which the printer writes. */
export interface SpoolFile {
  name: string;
  size: number;
  /** In ms. */
  modified: number;
}

export interface SpoolDecision {
  /** "foreign" is the print of another user. */
  action: 'wait' | 'take' | 'foreign';
  /** Under which a program has sent it; empty when that is not known. */
  jobName: string;
}

export function numberIn(name: string): number | undefined {
  const [digits] = /\d+/.exec(name) ?? [];
  return digits === undefined ? undefined : Number(digits);
}

/**
 * The job of each file: its number stands in the file's name. Numbers are given again after a restart of the printer's
 * service: the newest file has the job then. A file without a number belongs to the newest job.
 */
export function jobsOfFiles(files: readonly SpoolFile[], jobs: readonly SpoolJob[]): Map<string, SpoolJob> {
  const left = jobs.toSorted((a, b) => b.id - a.id);
  const found = new Map<string, SpoolJob>();
  const isNumbered = ({ name }: SpoolFile) => numberIn(name) !== undefined;
  const newestFirst = files.toSorted((a, b) => b.modified - a.modified);
  const withoutNumber = newestFirst.filter(file => !isNumbered(file));
  for (const { name } of [...newestFirst.filter(isNumbered), ...withoutNumber]) {
    const number = numberIn(name);
    const at = left.findIndex(({ id }) => number === undefined || id === number);
    for (const job of left.splice(at, at < 0 ? 0 : 1)) found.set(name, job);
  }
  return found;
}

/**
 * What this user's program does with a finished print. Without a list nobody knows whose it is, unless the file tells:
 * one that nobody else may read `isOwn`, whatever has become of its job.
 */
export function decide(
  job: SpoolJob | undefined,
  jobs: readonly SpoolJob[] | undefined,
  user: string,
  isOwn = false,
): SpoolDecision {
  const answer = (action: SpoolDecision['action']) => ({ action, jobName: job?.document ?? '' });
  if (!jobs) return answer('wait');
  // Its number may have been given again, for the print of a colleague.
  if (isOwn && !(job && sameUser(job.user, user))) return { action: 'take', jobName: '' };
  // The printer keeps no finished jobs, or somebody has cleared them away. Nobody else is there who may have printed it.
  if (!job) return answer(jobs.every(other => sameUser(other.user, user)) ? 'take' : 'wait');
  if (!job.printed) return answer('wait');
  return answer(sameUser(job.user, user) ? 'take' : 'foreign');
}

/** Lists name an account with its domain or without. */
export function sameUser(one: string, other: string) {
  const account = (name: string) =>
    name
      .slice(name.lastIndexOf('\\') + 1)
      .trim()
      .toLowerCase();
  return account(one) === account(other);
}
