import { basename, dirname, extname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { watchFolderMembers } from '../../bridge/watchFolder';
import { IMPORT_EXTENSIONS } from '../../core/creation/fileKinds';
import { checkPageRead, checkPageWrite } from '../files/pageAccess';
import { readPdf } from '../files/readPdf';
import { readWatched, watchOver } from '../files/watchedFolders';
import { nameAlone } from '../folders/targetIn';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { createArrivals } from './arrivals';
import { createConversions } from './conversions';
import { createFailures } from './failures';
import { createGrowingFiles } from './growingFiles';
import { createOutputFolders } from './outputFolders';
import { createSources, isSourceGone, removeResults } from './sources';
import { storedPath } from './storedPath';

/** The core's part in converting what arrives in a folder. `records` is a folder of the profile. */
export function createWatchFolderHandlers(
  records: string,
  refuseFollower: (page: View) => void,
): PageHandlers<typeof watchFolderMembers> {
  const sources = createSources(records);
  const failures = createFailures(sources);
  const outputs = createOutputFolders();
  const conversions = createConversions(sources, outputs, failures);
  const growing = createGrowingFiles();
  const arrivals = createArrivals(sources, conversions);

  /** What an abrupt end of the program has left. */
  async function clearUp() {
    for (const source of sources.all()) {
      // Where a server is slow, the file may be in conversion again.
      const isLatest = () => sources.get(source.path) === source;
      const isOver = await (source.isSettled ? isSourceGone(source.path) : removeResults(source, isLatest));
      if (isOver && isLatest()) await sources.forget(source.path);
    }
  }
  /** A server that doesn't answer may have one of them: what arrives elsewhere doesn't wait for it. */
  let cleared: Promise<unknown> | undefined;
  const whenCleared = () => (cleared ??= Promise.race([clearUp(), setTimeout(5000, undefined, { ref: false })]));

  return {
    async findArrivals({ view, signal }, watch, input, output, extensions, subfolders) {
      refuseFollower(view);
      watchOver(input);
      await whenCleared();
      void growing.look();
      const isNew = !arrivals.isWatching(view, watch);
      const found = await arrivals.find(view, watch, { input, output, extensions, subfolders }, signal);
      return { ...found, failed: isNew ? failures.latest() : [], closed: outputs.whyClosed(output) };
    },
    async beginConversion({ view, signal }, path) {
      refuseFollower(view);
      await checkSource(path);
      const token = await conversions.begin(view, path, signal, arrivals.factsOf(view, path));
      if (!token) arrivals.expect(view, path);
      return token;
    },
    async readArrived(_caller, path) {
      await checkPageRead(path);
      return readPdf(path, readWatched);
    },
    async writeConverted({ view }, token, folder, name, bytes) {
      await checkPageWrite(join(folder, nameAlone(name)));
      return conversions.write(view, token, { folder, name, bytes });
    },
    async endConversion({ view }, token, failure) {
      const source = conversions.sourceOf(view, token);
      const { path } = source;
      const sight = arrivals.factsOf(view, path);
      const mayLackItsEnd = sight && !sight.isComplete;
      const end = await conversions.end(view, token, !failure, !!failure && arrivals.mayGrow(view, path));
      if (end.is === 'unfinished') arrivals.expect(view, path);
      if (failure && end.is === 'stored') await failures.keep(source, end.location, failure);
      if (end.is === 'stored' || end.is === 'gone') arrivals.forget(view, path);
      if (mayLackItsEnd && end.is === 'stored') growing.expect(source, end.location);
      if (mayLackItsEnd && end.is === 'stuck') growing.expect(source, path);
      return end;
    },
    async putAway({ view }, path, isConverted) {
      refuseFollower(view);
      await checkSource(path);
      const end = await conversions.leave(path, isConverted);
      if (end.is !== 'stuck') arrivals.forget(view, path);
      return end;
    },
  };
}

/** Some programs keep their settings in them. */
const TEXTS = ['txt', 'csv', 'htm', 'html', 'shtml'];

/**
 * Whether a page may have the file moved. Documents with macros may be as well, though no page may write one. "Traités" may
 * be a link that somebody else has put there.
 */
async function checkSource(path: string) {
  const type = extname(path).slice(1).toLowerCase();
  const like = TEXTS.includes(type) ? 'x.docx' : IMPORT_EXTENSIONS.includes(type) ? 'x.pdf' : basename(path);
  for (const place of [path, storedPath(path, true), storedPath(path, false)])
    await checkPageWrite(join(dirname(place), like));
}
