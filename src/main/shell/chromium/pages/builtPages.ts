import { readFile } from 'node:fs/promises';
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

/** An address of which no part begins with a dot, or holds a backslash or a colon: none leads out of the folder. */
const PATH = /^(?:\/[\w-][\w.-]*)+$/;

/** Of the files whose names change with what they hold. The build still changes the engine's worker, an `.mjs`, after that. */
const LASTING = /^\/assets\/.+\.(js|css)$/;

/** The built pages, in memory once read. */
export function openBuiltPages(folder: string) {
  const bodies = new Map<string, Promise<Buffer | null>>();

  return {
    /** By its path in an address; pages also without their ".html". Null when there is none. */
    async read(path: string) {
      if (!PATH.test(path)) return null;
      const name = extname(path) ? path : `${path}.html`;
      const reading = bodies.get(name) ?? readFile(join(folder, name)).catch(() => null);
      bodies.set(name, reading);
      const body = await reading;
      const type = TYPES[extname(name)] ?? 'application/octet-stream';
      return body && { body, type, isLasting: LASTING.test(name) };
    },
  };
}
