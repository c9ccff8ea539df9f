/*
 * Measures two kinds of PDF/A work on the same manual in processor time: checking it, beside qpdf,
 * and saving it as an archive copy, beside Ghostscript. The contests run the two exported
 * functions by name through `runTask`. Each of these sets up its text sources first and leaves
 * that out of the timed part.
 */
import { readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openedEncryption, openPdf } from '../../../src/core/pdf/openPdf';
import { inspect } from '../../../src/core/standards/inspection/inspection';
import { checkConformanceLevel } from '../../../src/core/standards/reports/checkConformanceLevel';
import { setFontSource } from '../../../src/core/systemFonts/systemFonts';
import { fontFolders } from '../../../src/main/systemFonts/fontFolders';
import { createFontInventory } from '../../../src/main/systemFonts/inventory';
import { openDocument } from '../../../test/openDocument';
import { plugTextSources } from '../files';
import { MIDDLE_MANUAL } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

export function checkHere(path: string) {
  plugTextSources();
  const file = new Uint8Array(readFileSync(path));
  // Opening the document is timed here, and reading its bytes isn't. In `archiveHere` the opening
  // comes before the clock.
  return timed(async () => {
    const doc = await openPdf(file);
    checkConformanceLevel(inspect(doc, { file, isEncrypted: openedEncryption(doc) !== null }), 'A-2b');
  });
}

export async function archiveHere(path: string) {
  plugTextSources();
  const fonts = createFontInventory(fontFolders());
  // Awaited before the timing, so that listing the installed fonts doesn't count as work on the
  // copy.
  await fonts.listFonts();
  setFontSource(fonts.readInstalledFont, fonts.readFontsFor);
  const { build } = await openDocument([readFileSync(path)]);
  return timed(() => build(undefined, {}, { pdfa: { level: '2b' } }));
}

export const checkStandard: Row = {
  work: '236 pages checked for PDF/A',
  peer: 'qpdf --check',
  unit: 'cpu ms',
  goal: 2,
  async start() {
    return {
      ours: () => runTask('checkHere', MIDDLE_MANUAL).cpuMs,
      theirs: () => runPeer('qpdf', '--check', MIDDLE_MANUAL).cpuMs,
    };
  },
};

export const archiveCopy: Row = {
  work: 'copy of 236 pages as PDF/A',
  peer: 'Ghostscript',
  unit: 'cpu ms',
  goal: 1,
  async start() {
    // The process number keeps two measurements at the same time apart. The rounds of one write
    // over the same file.
    const made = join(tmpdir(), `ostrel-measure-${process.pid}.pdf`);
    const options = ['-q', '-dNOPAUSE', '-dBATCH', '-dPDFA=2', '-sColorConversionStrategy=RGB', '-sDEVICE=pdfwrite'];
    return {
      ours: () => runTask('archiveHere', MIDDLE_MANUAL).cpuMs,
      theirs: () => runPeer('gs', ...options, '-o', made, MIDDLE_MANUAL).cpuMs,
      stop: () => rmSync(made),
    };
  },
};
