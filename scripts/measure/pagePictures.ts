// The pages of a file as poppler draws them, and how much two pictures of one page differ.
import { execFileSync } from 'node:child_process';

export interface PagePicture {
  width: number;
  height: number;
  /** Red, green and blue. */
  pixels: Uint8Array;
}

/** More than the edges of letters and lines that fall between two pixels. */
export const MAX_STRAY = 0.0002;

export function pagePictures(
  file: string,
  choice: { dpi: number; pages?: number; password?: string; timeLimitMs: number },
): PagePicture[] {
  const { dpi, pages, password, timeLimitMs } = choice;
  const images = execFileSync(
    'pdftoppm',
    [
      ...['-r', `${dpi}`],
      ...(pages ? ['-l', `${pages}`] : []),
      ...(password ? ['-upw', password, '-opw', password] : []),
      file,
    ],
    { timeout: timeLimitMs, maxBuffer: 1 << 30, stdio: 'pipe' },
  );
  const pictures: PagePicture[] = [];
  for (let at = 0; at < images.length; ) {
    const [header = '', width = 0, height = 0] =
      /^P6\n(\d+) (\d+)\n255\n/.exec(images.toString('latin1', at, at + 40)) ?? [];
    const start = at + header.length;
    at = start + 3 * Number(width) * Number(height);
    pictures.push({ width: Number(width), height: Number(height), pixels: images.subarray(start, at) });
  }
  return pictures;
}

/** The part of the pixels that have no like at or beside their place. */
export function strayPart(one: PagePicture, other: PagePicture | undefined) {
  if (!other || Math.abs(one.width - other.width) > 1 || Math.abs(one.height - other.height) > 1) return 1;
  return Math.max(strayPixels(one, other), strayPixels(other, one)) / (one.width * one.height);
}

function strayPixels({ width, height, pixels }: PagePicture, other: PagePicture) {
  let stray = 0;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) if (!hasLike(x, y, (y * width + x) * 3)) stray++;
  }
  return stray;

  function hasLike(x: number, y: number, at: number) {
    for (let v = Math.max(0, y - 1); v <= Math.min(other.height - 1, y + 1); v++) {
      for (let u = Math.max(0, x - 1); u <= Math.min(other.width - 1, x + 1); u++) {
        const there = (v * other.width + u) * 3;
        if ([0, 1, 2].every(part => Math.abs((pixels[at + part] ?? 0) - (other.pixels[there + part] ?? 0)) < 48))
          return true;
      }
    }
    return false;
  }
}
