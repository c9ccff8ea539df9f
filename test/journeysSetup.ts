import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { TestProject } from 'vitest/node';
import { build } from '../scripts/prepare.mjs';
import { servePage } from './servePage';

declare module 'vitest' {
  interface ProvidedContext {
    kitPage: string;
    viewerPage: string;
    /** Answers once the program is built. */
    program: string;
  }
}

/**
 * Journeys drive the built program, which must be that of the present sources, or a page of this folder. It is built
 * while the other tests run: `afterBuild.ts` waits for it.
 */
export async function setup({ provide }: TestProject) {
  const building = build();
  const program = createServer((_request, response) => void building.then(() => response.end())).listen(0, '127.0.0.1');
  const [kitPage, viewerPage] = await Promise.all([
    servePage('kitPage'),
    servePage('viewerPage'),
    once(program, 'listening'),
  ]);
  provide('kitPage', kitPage.address);
  provide('viewerPage', viewerPage.address);
  provide('program', `http://127.0.0.1:${(program.address() as AddressInfo).port}`);
  return async () => {
    program.close();
    await Promise.all([building, kitPage.stop(), viewerPage.stop()]);
  };
}
