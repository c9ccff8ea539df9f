import type { ImageSheet } from '../../../core/creation/imagesToPdf';
import type { ImageEffect } from '../../../core/images/imageEffects';
import type { PictureFile } from './photographs';

type Creator = (files: readonly Uint8Array[], ...values: never[]) => Promise<unknown>;

/** What the worker makes of files, each by a module that comes with its first use. */
export const creators = {
  textToPdf: async (_files, text: string, title: string) =>
    (await import('../../../core/creation/textToPdf')).textToPdf(text, title),
  imageFilesToPdf: async (known, files: readonly PictureFile[], sheet: ImageSheet) =>
    (await import('./imageWork')).imageFilesToPdf(known, files, sheet),
  imageToPng: async (files, name: string) => (await import('./imageWork')).imageToPng(files, name),
  pngWithEffect: async (files, effect: ImageEffect) => (await import('./imageWork')).pngWithEffect(files, effect),
} satisfies Record<string, Creator>;

export type Creators = typeof creators;
