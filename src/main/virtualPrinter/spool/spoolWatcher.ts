import { readdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { jobDocumentName, printFileName } from '../../../core/printProfiles/printNames';
import { t } from '../../i18n';
import { codeOf, writeError } from '../../saving/writeError';
import { lookAtPrint } from './lookAtPrint';
import { EXPOSED, printFacts } from './printFile';
import { decide, jobsOfFiles, numberIn, type SpoolFile, type SpoolJob, sameUser } from './printOwners';

/** A print that has become this user's. */
export interface ReceivedPrint {
  path: string;
  /** Under which a program has sent it; empty when that is not known. */
  jobName: string;
}

export interface SpoolWatcherOptions {
  folder: string;
  user: string;
  /** Moves a print to where it gets this name, or a similar one, and returns its path. */
  take(print: string, name: string): Promise<string>;
  /** Undefined when the queue can't be read. */
  readJobs(): Promise<SpoolJob[] | undefined>;
  removeJobs(ids: readonly number[]): Promise<void>;
  onPrint(print: ReceivedPrint): void;
  /** A print doesn't arrive. The reason is a sentence for the user, told once until the next one does. */
  onHeld(reason: string): void;
  onError(error: unknown): void;
  /** The folder is there, or no longer: the printer was installed or removed, perhaps by somebody else. */
  onFolder(): void;
  /** In ms. */
  interval?: number;
}

const INTERVAL = 1000;
/** The shortest time between two looks, while prints arrive. */
const SOON = 250;
/** A print that can't be taken now is looked at again after a part of the time for which it has been there. */
const PATIENCE = 1 / 4;
const LONGEST_WAIT = 5 * 60_000;
const TOLD_AFTER = 20_000;
/** Without a job that says so, a print without an end counts as broken off when nothing has come for so long. */
const BROKEN_OFF_AFTER = 5 * 60_000;
/** How many times longer than a look it rests: somebody may leave thousands of files there. */
const REST = 4;
/** Files that are looked at together. */
const AT_ONCE = 100;

interface Waiting extends SpoolFile {
  /** Since then the file has not changed. */
  since: number;
  next: number;
}

/** Takes the finished prints of its user out of the folder into which the printer writes for all users. */
export class SpoolWatcher {
  #timer: NodeJS.Timeout | undefined;
  #state: 'new' | 'started' | 'stopped' = 'new';
  #taking: Promise<boolean> | undefined;
  #isBusy = false;
  #isTold = false;
  #lastError = '';
  #hasFolder: boolean | undefined;
  /** In ms. What listing the folder took. */
  #listing = 0;
  #waiting = new Map<string, Waiting>();

  constructor(readonly options: SpoolWatcherOptions) {}

  start() {
    if (this.#state === 'started') return;
    this.#state = 'started';
    void this.#run();
  }

  /** Takes no further print. Done when the one that is being moved has arrived. */
  async stop() {
    this.#state = 'stopped';
    clearTimeout(this.#timer);
    await this.#taking;
  }

  async #run() {
    await this.tick();
    if (this.#state !== 'started') return;
    const { interval = INTERVAL } = this.options;
    const next = Math.min(...[...this.#waiting.values()].map(({ next }) => next)) - performance.now();
    clearTimeout(this.#timer);
    this.#timer = setTimeout(
      () => void this.#run(),
      Math.max(Math.min(Math.max(next, SOON), interval), REST * this.#listing),
    );
  }

  /** Looks once. */
  async tick() {
    if (this.#isBusy) return;
    this.#isBusy = true;
    try {
      await this.#look();
      this.#lastError = '';
    } catch (error) {
      // The same error comes again each second.
      if (String(error) !== this.#lastError) this.options.onError(error);
      this.#lastError = String(error);
    } finally {
      this.#isBusy = false;
    }
  }

  async #look() {
    const { folder, user, readJobs } = this.options;
    const now = performance.now();
    const files = await this.#list(now);
    const ready: Waiting[] = [];
    const withoutEnd = new Set<Waiting>();
    const own = new Set<Waiting>();
    const looks = await eachOf(this.#unchanged(files, now), async print => ({
      print,
      ...(await lookAtPrint(join(folder, print.name), print.size)),
    }));
    for (const { print, isWhole, holder } of looks) {
      if (!isWhole) withoutEnd.add(print);
      if (holder === 'user') own.add(print);
      // The disk was full, or the printing program ended. Its user gets what is there.
      if (holder !== 'another' && (isWhole || isLate(print))) ready.push(print);
      else postpone(print);
    }
    // The system is not asked for its print jobs for the sake of an empty folder.
    if (!ready.length) return;

    const jobs = await readJobs();
    const jobOf = jobsOfFiles(files, jobs ?? []);
    const taken: SpoolJob[] = [];
    for (const print of ready) {
      if (this.#state === 'stopped') break;
      const job = jobOf.get(print.name);
      const { action, jobName } = decide(job, jobs, user, own.has(print));
      // Whatever the queue says, or doesn't: perhaps without its name, rather than never.
      const isMine = action === 'take' || (own.has(print) && isLate(print));
      const mayGrow = withoutEnd.has(print) && !job?.printed && !isLate(print, BROKEN_OFF_AFTER);
      this.#taking = isMine && !mayGrow ? this.#take(print, jobName) : undefined;
      if (!(await this.#taking)) postpone(print, action === 'foreign');
      else if (job) taken.push(job);
    }
    if (!jobs && ready.some(print => isLate(print) && !own.has(print)))
      this.#tell(
        t('La file de l’imprimante « Ostrel PDF » ne répond pas : l’impression arrivera dès qu’elle répondra.'),
      );
    if (jobs && taken.length) await this.#removeJobs(jobs, Math.max(...taken.map(({ id }) => id)));
  }

  /** What is asked about after `now` may have changed unseen. */
  async #list(now = performance.now()): Promise<SpoolFile[]> {
    const { folder, onFolder } = this.options;
    const began = performance.now();
    const files = await listPrints(folder, this.#waiting, now);
    this.#listing = performance.now() - began;
    const hasFolder = files !== undefined;
    if (hasFolder !== this.#hasFolder) {
      this.#hasFolder = hasFolder;
      onFolder();
    }
    return files ?? [];
  }

  /** Of these, what is as it was at the last look, and has waited enough. */
  #unchanged(files: readonly SpoolFile[], now: number): Waiting[] {
    const former = this.#waiting;
    this.#waiting = new Map(
      files.map(file => {
        const known = former.get(file.name);
        const isSame = known?.size === file.size && known.modified === file.modified;
        return [file.name, isSame ? known : { ...file, since: now, next: now }];
      }),
    );
    return [...this.#waiting.values()].filter(({ since, next }) => since < now && next <= now);
  }

  async #take(print: Waiting, jobName: string): Promise<boolean> {
    const { folder, take, onPrint, onError } = this.options;
    const name = jobName ? jobDocumentName(jobName) : 'Impression';
    const fileName = printFileName('{nom}', { name, profile: '', date: new Date() });
    try {
      const taken = await take(join(folder, print.name), fileName);
      this.#isTold = false;
      onPrint({ path: taken, jobName });
      return true;
    } catch (error) {
      // Whose it is may not be known: then the program of another user was faster.
      if (!(await printFacts(join(folder, print.name)))) return false;
      onError(error);
      if (isLate(print)) this.#tell(heldText(error, name));
      return false;
    }
  }

  /** Finished jobs up to this one are of no use any more, unless their print is still there. */
  async #removeJobs(jobs: readonly SpoolJob[], newest: number) {
    const { user, removeJobs, onError } = this.options;
    const needed = new Set(jobsOfFiles(await this.#list(), jobs).values());
    const done = jobs.filter(job => job.printed && job.id <= newest && sameUser(job.user, user) && !needed.has(job));
    await removeJobs(done.map(({ id }) => id)).catch(onError);
  }

  #tell(reason: string) {
    if (!this.#isTold) this.options.onHeld(reason);
    this.#isTold = true;
  }
}

function heldText(error: unknown, name: string) {
  if (codeOf(error) === EXPOSED)
    return t(
      '« {name} » n’a pas été reçu, car d’autres utilisateurs peuvent le modifier : réparez l’imprimante (Fichier › Options › Impression et e-mail), puis imprimez de nouveau.',
      { name },
    );
  return writeError(error, name, { stage: 'write' }).reason === 'diskFull'
    ? t('Le disque de « {folder} » est plein : « {name} » arrivera dès qu’il y aura de la place.', {
        folder: tmpdir(),
        name,
      })
    : t('« {name} » ne peut pas être reçu pour l’instant : Ostrel PDF essaiera encore.', { name });
}

const isLate = ({ since }: Waiting, after = TOLD_AFTER) => performance.now() - since > after;

/** Whether to ask again, and when: nobody asks each second for weeks. */
function postpone(print: Waiting, forEver = false) {
  const now = performance.now();
  const wait = Math.min((now - print.since) * PATIENCE, LONGEST_WAIT);
  print.next = forEver ? Number.POSITIVE_INFINITY : now + wait;
}

/** In the order in which they were printed. Undefined without a folder. */
async function listPrints(
  folder: string,
  known: ReadonlyMap<string, Waiting>,
  now: number,
): Promise<SpoolFile[] | undefined> {
  let names: string[];
  try {
    names = await readdir(folder);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return undefined;
    throw error;
  }
  const prints = await eachOf(
    names.filter(name => /\.pdf$/i.test(name)),
    async name => {
      const print = known.get(name);
      // Colleagues may have left hundreds. Only a file without a number is written anew.
      const isAskedLater = print && print.next > now && numberIn(name) !== undefined;
      const facts = isAskedLater ? print : await printFacts(join(folder, name));
      return facts ? [{ name, size: facts.size, modified: facts.modified }] : [];
    },
  );
  return prints.flat().sort((a, b) => a.modified - b.modified);
}

/** Asks about several at once: one after the other, thousands of files that somebody left would hold up a print. */
async function eachOf<Item, Answer>(items: readonly Item[], ask: (item: Item) => Promise<Answer>): Promise<Answer[]> {
  const answers: Answer[] = [];
  for (let at = 0; at < items.length; at += AT_ONCE) {
    answers.push(...(await Promise.all(items.slice(at, at + AT_ONCE).map(ask))));
  }
  return answers;
}
