import { gzipSync } from 'node:zlib';
import type { Plugin } from 'vite';
import { COLUMNS, type Row, readTexts } from './rows.ts';

const MODULE = /^\0?virtual:texts\/(en|de|es|all)$/;

/** Makes the dictionaries from the rows: a module for each language, which a page loads, and one of all for the core. */
export const texts = (): Plugin => ({
  name: 'texts',
  resolveId: id => (MODULE.test(id) ? `\0${id}` : null),
  load(id) {
    const language = MODULE.exec(id)?.[1] as 'en' | 'de' | 'es' | 'all' | undefined;
    if (!language) return null;
    const files = readTexts();
    for (const { path } of files) this.addWatchFile(path);
    const rows = files.flatMap(file => file.rows);
    if (language === 'all') return allLanguages(rows);
    const entries = rows.map(row => [row[COLUMNS.fr], row[COLUMNS[language]]]);
    return `export default new Map(${JSON.stringify(entries)});`;
  },
});

/**
 * Node.js reads its whole file at each start, so the core has each language packed: 8,000 rows then cost it 4 ms, not 30.
 * Only what the core speaks is unpacked.
 */
function allLanguages(rows: Row[]) {
  const pack = (column: number) => gzipSync(JSON.stringify(rows.map(row => row[column]))).toString('base64');
  const packed = Object.fromEntries(Object.entries(COLUMNS).map(([language, column]) => [language, pack(column)]));
  return `
import { gunzipSync } from 'node:zlib';
const packed = ${JSON.stringify(packed)};
const unpack = language => JSON.parse(gunzipSync(Buffer.from(packed[language], 'base64')));
export default language => {
  const translations = unpack(language);
  return new Map(unpack('fr').map((french, index) => [french, translations[index]]));
};
`;
}
