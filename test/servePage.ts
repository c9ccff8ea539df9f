import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import { engineFiles } from '../scripts/engineFiles';
import { texts } from '../scripts/texts/plugin';

/** Each window would load two hidden pages for its address bar. The others are the library's, whose list this replaces. */
const UNUSED =
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,AimEnabled,MediaRouter,OptimizationHints,PaintHolding,PreconnectToSearch';

/** Builds one of the pages of this folder, serves it, and starts a browser for it. */
export async function servePage(name: 'kitPage' | 'viewerPage', executablePath: string | undefined) {
  // Also from `dist/measure`, where the measures run.
  const project = import.meta.dirname.replace(/[\\/](test|dist[\\/]measure)$/, '');
  // Others may build it at the same time.
  const outDir = mkdtempSync(join(tmpdir(), `ostrel-${name}-`));
  const config: InlineConfig = {
    configFile: false,
    logLevel: 'error',
    root: join(project, 'test', name),
    plugins: [texts(), engineFiles(project)],
    worker: { format: 'es' },
    build: { outDir, emptyOutDir: true, target: 'chrome130' },
    preview: { port: 0 },
  };
  await build(config);
  const server = await preview(config);
  const browser = await chromium.launch({
    executablePath,
    args: [`--disable-features=${UNUSED}`],
    // The view's geometry counts with them.
    ignoreDefaultArgs: name === 'viewerPage' ? ['--hide-scrollbars'] : [],
  });
  return {
    browser,
    address: server.resolvedUrls?.local[0] ?? '',
    async stop() {
      await Promise.all([browser.close(), server.close()]);
      await rm(outDir, { recursive: true });
    },
  };
}
