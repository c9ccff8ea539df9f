import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import { engineFiles } from '../scripts/engineFiles';
import { texts } from '../scripts/texts/plugin';

/** A page never changes while it is served: the browser needn't ask again. */
const KEPT = { 'Cache-Control': 'max-age=86400, immutable' };

/** Serves one of the pages of this folder, which is built once it is asked for. */
export async function servePage(name: 'kitPage' | 'viewerPage' | 'exportPage') {
  // Also from `dist/measure`, where the measures run.
  const project = import.meta.dirname.replace(/[\\/](test|dist[\\/]measure)$/, '');
  // Others may build it at the same time.
  const outDir = mkdtempSync(join(tmpdir(), `ostrel-${name}-`));
  const config: InlineConfig = {
    configFile: false,
    // Texts have the spaces of the sources.
    mode: 'test',
    logLevel: 'error',
    root: join(project, 'test', name),
    plugins: [texts(), engineFiles(project)],
    worker: { format: 'es' },
    build: {
      outDir,
      emptyOutDir: true,
      target: 'chrome130',
      // Each test opens the page anew, which would otherwise take 300 requests.
      rolldownOptions: { output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } } },
    },
  };
  let built: Promise<unknown> | undefined;
  const buildFirst = {
    name: 'build-first',
    configurePreviewServer({ middlewares }: Awaited<ReturnType<typeof preview>>) {
      middlewares.use((_request, _response, next) => {
        built ??= build(config);
        built.then(() => next(), next);
      });
    },
  };
  const server = await preview({ ...config, plugins: [buildFirst], preview: { port: 0, headers: KEPT } });
  return {
    address: server.resolvedUrls?.local[0] ?? '',
    async stop() {
      await Promise.allSettled([built, server.close()]);
      await rm(outDir, { recursive: true });
    },
  };
}

/** Each window would load two hidden pages for its address bar. The others are the library's, whose list this replaces. */
const UNUSED =
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,AimEnabled,MediaRouter,OptimizationHints,PaintHolding,PreconnectToSearch';

/** A browser for these pages. The viewer's geometry counts with scroll bars. */
export const startBrowser = (executablePath: string | undefined) =>
  chromium.launch({ executablePath, args: [`--disable-features=${UNUSED}`], ignoreDefaultArgs: ['--hide-scrollbars'] });
