import type { FileOptions } from '../batch/options';
import { DEFAULT_WATERMARK, type WatermarkSettings } from '../decorations/watermark';
import type { CreationProfile } from './profile';

/** Over the whole page, whatever its size. */
const textAcross = (text: string): WatermarkSettings => ({
  ...DEFAULT_WATERMARK,
  text,
  across: true,
  size: 110,
  color: [0.55, 0.55, 0.55],
  opacity: 0.18,
});

/**
 * What a profile asks of a file, but for its protection, which only the core can read: mostly one run of operations, and
 * none for « Standard ».
 */
export function profileOptions(profile: CreationProfile): FileOptions[] {
  if (profile.id === 'standard') return [];
  const { ocr, mrc, images, compression, headerFooter, watermarkFull, grayscale, pdfua, embedFonts } = profile;
  const text = profile.watermark.trim() ? textAcross(profile.watermark.trim()) : null;
  const last: FileOptions = {
    output: 'pdf',
    headerFooter,
    watermark: watermarkFull ?? text,
    grayscale,
    pdfua,
    embedFonts,
    optimize: compression ?? (images === 'keep' ? null : images),
    web: profile.web,
    properties: profile,
  };
  const runs: FileOptions[] = [
    // What is drawn before its layers are made becomes a part of a scan.
    ...(mrc ? [{ output: 'mrc' } as const] : []),
    // A document has one main watermark, which decides about its further ones.
    ...(text && watermarkFull ? [{ output: 'pdf', watermark: text } as const] : []),
    last,
  ];
  return runs.map((run, index) => (index === 0 ? { ...run, ocr } : run));
}
