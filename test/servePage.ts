import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import { engineFiles } from '../scripts/engineFiles';
import { texts } from '../scripts/texts/plugin';

/** Builds one of the pages of this folder, serves it, and starts a browser for it. */
export async function servePage(name: 'kitPage' | 'viewerPage', executablePath: string | undefined) {
  // Also from `dist/measure`, where the measures run.
  const project = import.meta.dirname.replace(/[\\/](test|dist[\\/]measure)$/, '');
  const config: InlineConfig = {
    configFile: false,
    logLevel: 'error',
    root: join(project, 'test', name),
    plugins: [texts(), engineFiles(project)],
    worker: { format: 'es' },
    build: { outDir: join(project, 'dist', name), emptyOutDir: true, target: 'chrome130' },
    preview: { port: 0 },
  };
  await build(config);
  const server = await preview(config);
  const browser = await chromium.launch({
    executablePath,
    // The view's geometry counts with them.
    ignoreDefaultArgs: name === 'viewerPage' ? ['--hide-scrollbars'] : [],
  });
  return {
    browser,
    address: server.resolvedUrls?.local[0] ?? '',
    stop: () => Promise.all([browser.close(), server.close()]),
  };
}
