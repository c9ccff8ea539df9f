import { orderFromWorker } from '../building/buildInWorker';
import type { AboutVersions, VersionsQuestion } from './answerVersions';

interface Files {
  file: Uint8Array;
  next?: Uint8Array;
}

/** What concerns the versions that a file holds is worked out beside the page, which goes on answering. */
export const askVersions = <About extends keyof AboutVersions>(
  files: Files,
  about: About,
  question: AboutVersions[About]['question'],
  signal?: AbortSignal,
) =>
  orderFromWorker<AboutVersions[About]['answer']>(
    Object.entries(files),
    { type: 'versions', question: { about, ...question } as VersionsQuestion },
    { signal },
  );
