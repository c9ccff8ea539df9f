import type { TestProject } from 'vitest/node';
import { build } from '../scripts/prepare.mjs';
import { servePage } from './servePage';

declare module 'vitest' {
  interface ProvidedContext {
    kitPage: string;
    viewerPage: string;
  }
}

/** Journeys drive the built program, which must be that of the present sources, or a page of this folder. */
export async function setup({ provide }: TestProject) {
  await build();
  const [kitPage, viewerPage] = await Promise.all([servePage('kitPage'), servePage('viewerPage')]);
  provide('kitPage', kitPage.address);
  provide('viewerPage', viewerPage.address);
  return () => Promise.all([kitPage.stop(), viewerPage.stop()]);
}
