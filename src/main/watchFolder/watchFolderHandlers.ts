import { dirname, extname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { watchFolderMembers } from '../../bridge/watchFolder';
import { IMPORT_EXTENSIONS } from '../../core/creation/fileKinds';
import { checkPageWrite } from '../files/pageAccess';
import { nameAlone } from '../folders/targetIn';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { createArrivals } from './arrivals';
import { createConversions } from './conversions';
import { createSources, isGone, removeResults } from './sources';

/** The core's part in converting what arrives in a folder. `records` is a folder of the profile. */
export function createWatchFolderHandlers(
  records: string,
  refuseFollower: (page: View) => void,
): PageHandlers<typeof watchFolderMembers> {
  const sources = createSources(records);
  const conversions = createConversions(sources);
  const arrivals = createArrivals(sources, conversions);

  /** What an abrupt end of the program has left. */
  async function clearUp() {
    for (const source of sources.all()) {
      const isOver = await (source.isSettled ? isGone(source.path) : removeResults(source));
      if (isOver) sources.forget(source.path);
    }
  }
  /** A server that doesn't answer may have one of them: what arrives elsewhere doesn't wait for it. */
  let cleared: Promise<unknown> | undefined;
  const whenCleared = () => (cleared ??= Promise.race([clearUp(), setTimeout(5000, undefined, { ref: false })]));

  return {
    async findArrivals({ view, signal }, watch, input, output, extensions, subfolders) {
      refuseFollower(view);
      await whenCleared();
      return arrivals.find(view, watch, { input, output, extensions, subfolders }, signal);
    },
    async beginConversion({ view }, path) {
      refuseFollower(view);
      await checkSource(path);
      const token = await conversions.begin(view, path, arrivals.factsOf(view, path));
      if (!token) arrivals.expect(view, path);
      return token;
    },
    async writeConverted({ view }, token, folder, name, bytes) {
      await checkPageWrite(join(folder, nameAlone(name)));
      return conversions.write(view, token, { folder, name, bytes });
    },
    async endConversion({ view }, token, isConverted) {
      const path = conversions.pathOf(view, token);
      const end = await conversions.end(view, token, isConverted, !isConverted && arrivals.mayGrow(view, path));
      if (end.is === 'unfinished') arrivals.expect(view, path);
      return end;
    },
    async putAway({ view }, path) {
      refuseFollower(view);
      await checkSource(path);
      return conversions.leave(path);
    },
  };
}

/** Documents with macros may be moved as well, though no page may write one. */
const checkSource = (path: string) =>
  checkPageWrite(
    IMPORT_EXTENSIONS.includes(extname(path).slice(1).toLowerCase()) ? join(dirname(path), 'x.pdf') : path,
  );
