import type { BuildResult } from '../../../core/build/build';
import { nothingLost } from '../../../core/build/nothingLost';
import type { Pages } from '../../../core/document/pageList';
import { needsBuild } from '../../pdf/exporting/needsBuild';
import { copyOf } from '../../pdf/opening/engine';
import { documentState } from '../../state/document/document';
import { unchangedFile } from '../../state/document/unchangedFile';
import type { AppWindow } from '../../window/appWindow';

/**
 * A copy of the opened file, if these pages are all that it holds and none needs a build.
 */
export async function openedFile(app: AppWindow, pages: Pages): Promise<BuildResult | undefined> {
  const { pages: all } = app.get(documentState);
  const source = unchangedFile(app);
  const isWhole = pages.length === all.length && pages.every((page, index) => page === all[index]);
  if (!source || !isWhole || source.damaged || source.encryption) return undefined;

  if (await needsBuild(await source.editable)) return undefined;
  return { bytes: await copyOf(source.bytes), ...nothingLost() };
}
