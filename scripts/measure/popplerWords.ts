/*
 * Gets the words of a PDF with their boxes, and the size of each page, by running pdftotext and
 * taking its marked-up output apart with patterns. A copy without annotations is prepared first in
 * a temporary folder, which is removed whether or not the reading succeeds. The list of words
 * alone is drawn from the fuller list of pages, so both are null in the same cases.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Rect, Size } from '../../src/core/geometry/geometry';

export const TIME_LIMIT_MS = 20_000;

export interface Word {
  text: string;
  /** Points from the top left corner of the media box as shown. */
  box: Rect;
}

const LIMITS = { timeout: TIME_LIMIT_MS, killSignal: 'SIGKILL', maxBuffer: 1 << 30 } as const;
const WORD = /<word xMin="(.+?)" yMin="(.+?)" xMax="(.+?)" yMax="(.+?)">([^<]*)<\/word>/g;
const ENTITIES: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"', '&apos;': "'" };

export interface PopplerPage {
  size: Size;
  words: Word[];
}

/** The words of each page as `pdftotext` reads them; null when it can't. */
export const popplerWords = (file: string, password: string): Word[][] | null =>
  popplerPages(file, password)?.map(({ words }) => words) ?? null;

export function popplerPages(file: string, password: string): PopplerPage[] | null {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  try {
    const copy = withoutAnnotations(file, password, folder);
    const { status, stdout } = spawnSync('pdftotext', ['-bbox', '-upw', password, '-opw', password, copy, '-'], LIMITS);
    if (status !== 0) return null;
    // What stands before the first page is dropped, so output without pages gives an empty list
    // rather than null.
    const [, ...pages] = String(stdout).split('<page ');
    return pages.map(page => {
      const [, width, height] = /width="(.+?)" height="(.+?)"/.exec(page) ?? [];
      return {
        size: { width: Number(width), height: Number(height) },
        words: Array.from(page.matchAll(WORD), ([, x1, y1, x2, y2, text = '']) => ({
          text: text.replace(/&\w+;/g, entity => ENTITIES[entity] ?? entity),
          box: [Number(x1), Number(y1), Number(x2), Number(y2)],
        })),
      };
    });
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** It would print the text of fields and comments too. The key is renamed where qpdf has laid it open; no offset moves. */
function withoutAnnotations(file: string, password: string, folder: string) {
  const copy = join(folder, 'copy.pdf');
  const options = [`--password=${password}`, '--decrypt', '--object-streams=disable', '--stream-data=preserve'];
  const { status } = spawnSync('qpdf', [...options, file, copy], LIMITS);
  // With code 3 qpdf has warnings, but has written its file. Failing that, the original bytes are
  // searched, where a key inside a packed object stays unseen.
  const written = (status === 0 || status === 3) && existsSync(copy);
  const text = readFileSync(written ? copy : file, 'latin1');
  if (!text.includes('/Annots')) return file;
  // Both names have the same length, and latin1 carries each byte over and back unchanged, packed
  // streams included.
  writeFileSync(copy, text.replaceAll('/Annots', '/Annotz'), 'latin1');
  return copy;
}
