import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Plugin } from 'vite';
import { COLUMNS, type Row, readTexts } from './rows.ts';

const MODULE = /^\0?virtual:texts\/(en|de|es|all)$/;

/** Makes the dictionaries from the rows: a module for each language, which a page loads, and one of all for the core. */
export function texts(): Plugin {
  let isBuild = false;
  let packed: Record<string, string> = {};
  return {
    name: 'texts',
    configResolved({ command }) {
      isBuild = command === 'build';
    },
    resolveId: id => (MODULE.test(id) ? `\0${id}` : null),
    load(id) {
      const language = MODULE.exec(id)?.[1] as 'en' | 'de' | 'es' | 'all' | undefined;
      if (!language) return null;
      const files = readTexts();
      for (const { path } of files) this.addWatchFile(path);
      const rows = files.flatMap(file => file.rows);
      if (language === 'all') {
        packed = packAll(rows);
        return allLanguages(isBuild ? READ_BESIDE : readHere(packed));
      }
      const entries = rows.map(row => [row[COLUMNS.fr], row[COLUMNS[language]]]);
      return `export default new Map(${JSON.stringify(entries)});`;
    },
    writeBundle({ dir = '' }) {
      for (const [language, data] of Object.entries(packed)) {
        writeFileSync(join(dir, `texts-${language}.gz`), data, 'base64');
      }
    },
  };
}

function packAll(rows: Row[]) {
  const pack = (column: number) => gzipSync(JSON.stringify(rows.map(row => row[column]))).toString('base64');
  return Object.fromEntries(Object.entries(COLUMNS).map(([language, column]) => [language, pack(column)]));
}

/**
 * Node.js reads all of its modules at each start, and a program that speaks French needs none of these: so each language
 * lies in a file of its own, and what unpacks it is loaded with the first one.
 */
const READ_BESIDE = `
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
const read = language => readFileSync(join(import.meta.dirname, \`texts-\${language}.gz\`));
`;

/** For tests, which build no files. */
const readHere = (packed: Record<string, string>) => `
const packed = ${JSON.stringify(packed)};
const read = language => Buffer.from(packed[language], 'base64');
`;

const allLanguages = (reader: string) => `${reader}
const unpack = language => JSON.parse(process.getBuiltinModule('node:zlib').gunzipSync(read(language)));
export default language => {
  const translations = unpack(language);
  return new Map(unpack('fr').map((french, index) => [french, translations[index]]));
};
`;
