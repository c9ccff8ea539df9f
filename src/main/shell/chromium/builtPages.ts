import { readdir, readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';

const TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
};

/** The built pages, in memory once read. Only what the folder holds now can be read: no address leads out of it. */
export async function openBuiltPages(folder: string) {
  const names = await readdir(folder, { recursive: true });
  const files = new Map(names.map(name => [encodeURI(`/${name.replaceAll('\\', '/')}`), join(folder, name)]));
  const bodies = new Map<string, Promise<Buffer | null>>();

  return {
    /** By its path in an address; pages also without their ".html". Null when there is none. */
    async read(path: string) {
      const file = files.get(path) ?? files.get(`${path}.html`);
      if (!file) return null;
      const reading = bodies.get(file) ?? readFile(file).catch(() => null);
      bodies.set(file, reading);
      const body = await reading;
      return body && { body, type: TYPES[extname(file)] ?? 'application/octet-stream' };
    },
  };
}
