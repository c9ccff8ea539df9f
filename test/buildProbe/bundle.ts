import { join } from 'node:path';
import { build } from 'vite';
import { texts } from '../../scripts/texts/plugin';
import type {} from './probe';

/** Builds the probe's page into a folder that can be served under any path. */
export async function bundleProbe(outDir: string) {
  await build({
    configFile: false,
    logLevel: 'error',
    // From `test/buildProbe`, and from `dist/measure` where the measures run.
    root: join(import.meta.dirname, '../../test/buildProbe'),
    base: './',
    plugins: [texts()],
    worker: { format: 'es' },
    build: { outDir, emptyOutDir: true, target: 'chrome130' },
  });
}
