import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Inventory, inventory } from './inventory';
import { temporaryFolder } from './temporaryFolder';

/** What programs other than ours make of a PDF. Fails when qpdf finds a fault in it. */
export function pdfReaders(pdf: Uint8Array, password = '') {
  const file = join(temporaryFolder(), 'lu.pdf');
  writeFileSync(file, pdf);
  const qpdf = (...options: string[]) =>
    execFileSync('qpdf', [`--password=${password}`, file, ...options], { encoding: 'latin1', maxBuffer: 1 << 28 });
  qpdf('--check');
  const text = (...options: string[]) =>
    execFileSync('pdftotext', ['-upw', password, ...options, file, '-'], { encoding: 'utf8' });
  /** With their places from left to right, in points. */
  const words = () =>
    Array.from(text('-bbox').matchAll(/xMin="(.*?)".*xMax="(.*?)".*>(.*)<\/word>/g), ([, x1, x2, text = '']) => ({
      text,
      x1: Number(x1),
      x2: Number(x2),
    }));

  return {
    qpdf,
    carries: () => inventory(file, password) as Inventory,
    /** Every object of the file, decoded, even one that nothing leads to. */
    everything: () => qpdf('--qdf', '--decrypt', '--preserve-unreferenced', '--object-streams=disable', '-'),
    /** The text of each page. */
    pages: () => text().trim().split('\n\n\f'),
    words,
    /** Where the word furthest to the right ends. */
    rightEdge: () => Math.max(...words().map(word => word.x2)),
    /** The lines of `pdffonts`. */
    /** What the tags hold, in their order: "H1:Titre P:Un texte". */
    aloud() {
      const lines = execFileSync('pdfinfo', ['-struct-text', file], { encoding: 'utf8' }).split('\n').slice(1);
      const words = lines.map(line =>
        line
          .trim()
          .replace(/^(\w+) \(.*/, ' $1:')
          .replace(/^"(.*)"$/, '$1'),
      );
      return words.join('').trim();
    },
    /** "image 150 gray jpeg": its kind, its width, its colours and how it is stored. */
    images() {
      const lines = execFileSync('pdfimages', ['-list', '-upw', password, file], { encoding: 'utf8' }).trim();
      return lines
        .split('\n')
        .slice(2)
        .map(line => {
          const [, , type, width, , color, , , encoding] = line.trim().split(/\s+/);
          return [type, width, color, encoding].join(' ');
        });
    },
    fonts: () => execFileSync('pdffonts', [file], { encoding: 'utf8' }).trim().split('\n').slice(2),
    /** A page at 150 dpi, row by row, from 0 (black) to 255. */
    picture(page: number) {
      const image = execFileSync('pdftoppm', ['-gray', '-f', `${page}`, '-l', `${page}`, file], {
        maxBuffer: 1 << 28,
      });
      const [, width = 0, height = 0] = image.toString('latin1', 0, 20).split(/\s/).map(Number);
      return { width, greys: image.subarray(-width * height) };
    },
  };
}
export type Picture = ReturnType<ReturnType<typeof pdfReaders>['picture']>;

/** How many black pixels of one picture have no ink at or beside their place in the other. */
export function strayInk({ width, greys }: Picture, other: Picture) {
  const around = [-width, 0, width].flatMap(row => [row - 1, row, row + 1]);
  return greys.filter((grey, at) => grey === 0 && around.every(step => other.greys[at + step] === 255)).length;
}

/** The file as qpdf protects it; `options` begin with the length of the key. */
export function protectedByQpdf(pdf: Uint8Array, password: string, options: string[]): Uint8Array {
  const file = join(temporaryFolder(), 'clair.pdf');
  writeFileSync(file, pdf);
  return execFileSync('qpdf', ['--allow-weak-crypto', '--encrypt', password, 'owner', ...options, '--', file, '-']);
}
