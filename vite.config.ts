import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { engineFiles, linearizerFile, tidyEngine } from './scripts/engineFiles.ts';
import { filesBelow } from './scripts/prepare.mjs';
import { coreFormat, coreInFewFiles, startInFewFiles } from './scripts/startInFewFiles.ts';
import { texts } from './scripts/texts/plugin.ts';
import { workersInFewFiles } from './scripts/workersInFewFiles.ts';
import { LongestFirst } from './test/longestFirst.ts';
import { progress } from './test/progress.ts';

const pagesFolder = `${import.meta.dirname}/src/renderer`;
const filesOfPages = filesBelow('src/renderer');
const pages = filesOfPages
  .filter(name => name.endsWith('.html') && !name.startsWith('src/renderer/public'))
  .map(name => `${import.meta.dirname}/${name}`);

const packages = `${import.meta.dirname}/node_modules`;

/** The core process, its threads, and the program that calls Windows for it. */
const coreFiles = {
  index: `${import.meta.dirname}/src/main/index.ts`,
  signingThread: `${import.meta.dirname}/src/main/signing/thread/signingThread.ts`,
  printThread: `${import.meta.dirname}/src/main/virtualPrinter/thread/printThread.ts`,
  desktopThread: `${import.meta.dirname}/src/main/shell/chromium/desktop/desktopThread.ts`,
  iconThread: `${import.meta.dirname}/src/main/tools/windows/icons/iconThread.ts`,
  outils: `${import.meta.dirname}/src/main/tools/windows/outils.ts`,
};

/** One letter beyond ASCII, and the browser takes some five times as long to decode a script, and twice the memory to keep it. */
const quickToDecode = { charset: 'ascii' } as const;

const project = (name: string, environment: string, include: string[], isolate = true) => ({
  extends: true as const,
  test: { name, environment, include, isolate },
});

const testsOfPages = filesOfPages.filter(name => /\.test\.tsx?$/.test(name));

/** It puts others in the place of our modules, or loads these anew: neighbours in its process would notice. */
const changesModules = (file: string) =>
  /\bvi\.(mock\(|resetModules\(|stubGlobal\('Worker')/.test(readFileSync(join(import.meta.dirname, file), 'utf8'));

const LOADED_AT_START = /\/(pages|controls|rolldown-runtime)-[^/]*\.js$/;

/** `vite build` makes the pages; `vite build --ssr` the core process, which needs no node_modules but for `koffi`, on Windows. */
export default defineConfig(({ command, isSsrBuild }) => {
  const outDir = (name: string) => ({ outDir: `${import.meta.dirname}/dist/${name}`, emptyOutDir: true });
  return {
    plugins: [
      react(),
      texts(),
      engineFiles(import.meta.dirname),
      tidyEngine(),
      linearizerFile(import.meta.dirname),
      coreFormat(),
    ],
    root: command === 'build' ? pagesFolder : import.meta.dirname,
    publicDir: isSsrBuild ? false : `${pagesFolder}/public`,
    build: isSsrBuild
      ? {
          ...outDir('main'),
          target: 'node20',
          // Threads and folders are found from where a module lies: also one that is loaded later.
          assetsDir: '',
          rolldownOptions: {
            input: coreFiles,
            output: {
              format: 'cjs',
              entryFileNames: '[name].js',
              chunkFileNames: '[name]-[hash].js',
              codeSplitting: { groups: coreInFewFiles },
            },
          },
        }
      : {
          ...outDir('renderer'),
          target: 'chrome130',
          // An import asks for its own file anyway, and the start of a tab has loaded these: it need not name them all.
          modulePreload: {
            resolveDependencies: (file, others, { hostType }) =>
              others.filter(other => other !== file && (hostType === 'html' || !LOADED_AT_START.test(other))),
          },
          rolldownOptions: { input: pages, output: { ...quickToDecode, codeSplitting: { groups: startInFewFiles } } },
        },
    // What calls Windows' own libraries can't be bundled.
    ssr: isSsrBuild ? { noExternal: true, external: ['koffi', '@napi-rs/canvas'] } : {},
    // A module of fontkit's reads a file that lies beside it; its form for pages holds the same data.
    resolve: isSsrBuild
      ? { alias: { '#binary-trie': join(packages, 'unicode-properties/binaryTrie.browser.js') } }
      : {},
    worker: {
      format: 'es',
      rolldownOptions: { output: { ...quickToDecode, codeSplitting: { groups: workersInFewFiles } } },
    },
    test: {
      sequence: { sequencer: LongestFirst },
      reporters: process.stdout.isTTY ? ['default'] : ['default', progress()],
      // So many have one cause, and a program that does not start would cost two minutes in each of its tests.
      bail: 40,
      setupFiles: 'test/patience.ts',
      // They only end what hangs, later than `patience.ts`, which can say what was waited for.
      testTimeout: 300_000,
      hookTimeout: 300_000,
      // What the core notes while it is tested must not reach the journal of the person who runs the tests.
      env: { OSTREL_PROFILE: `${import.meta.dirname}/dist/test-profile` },
      projects: [
        project('core', 'node', ['src/{shared,core,bridge}/**/*.test.ts'], false),
        project('main', 'node', ['{src/main,src/native,scripts}/**/*.test.ts']),
        {
          extends: true,
          test: {
            name: 'page',
            environment: 'happy-dom',
            include: testsOfPages.filter(file => !changesModules(file)),
            isolate: false,
            setupFiles: ['test/engineInNode.ts', 'test/sharedPage.ts'],
          },
        },
        project('pageAlone', 'happy-dom', testsOfPages.filter(changesModules)),
        {
          extends: true,
          test: {
            name: 'journeys',
            include: ['test/**/*.test.ts'],
            globalSetup: 'test/journeysSetup.ts',
            setupFiles: ['test/afterBuild.ts'],
            environment: './test/journeysEnvironment.ts',
            isolate: false,
            testTimeout: 600_000,
            // A busy machine may keep a window waiting; `progress` names the tests that needed it.
            retry: 1,
            // After the others: a running program keeps more than one processor busy, and as many as processors slow each other down.
            maxWorkers: '65%',
            sequence: { groupOrder: 1 },
          },
        },
      ],
    },
  };
});
