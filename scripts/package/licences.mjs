// What the authors of other parts ask for: their licences go with each copy.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { project } from '../windows/places.mjs';

const TEXTS = [
  // This one comes without its own.
  join(import.meta.dirname, 'licences/skia.txt'),
  // Some packages only name them. Debian has them everywhere.
  ...['Apache-2.0', 'GPL-3', 'MPL-1.1', 'MPL-2.0'].map(name => `/usr/share/common-licenses/${name}`),
];
const LINE = '='.repeat(80);

/** Writes them all into one file. @param {string} file @param {string} ofNode Path of that of Node.js. */
export function writeLicences(file, ofNode) {
  const { packages } = JSON.parse(readFileSync(join(project, 'package-lock.json'), 'utf8'));
  /** Many packages have the same one. @type {Map<string, Set<string>>} */
  const owners = new Map();
  for (const [place, { dev, os }] of Object.entries(packages)) {
    const folder = join(project, place);
    // A library for one system belongs to a package for all.
    if (!place || dev || os || !existsSync(folder)) continue;
    const { name, version, license, author } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
    const text = readdirSync(folder).find(entry => /^licen[cs]e(\.\w+)?$/i.test(entry));
    const licence = text
      ? readFileSync(join(folder, text), 'utf8').trim()
      : `${license}, ${author?.name ?? author ?? `the authors of ${name}`}`;
    owners.set(licence, (owners.get(licence) ?? new Set()).add(`${name} ${version}`));
  }
  const texts = [ofNode, ...TEXTS].map(path => readFileSync(path, 'utf8').trim());
  for (const [licence, names] of owners) texts.push(`${[...names].join('\n')}\n\n${licence}`);
  // Notepad of older Windows knows no other end of lines.
  writeFileSync(file, `${texts.join(`\n\n${LINE}\n\n`)}\n`.replace(/\r?\n/g, '\r\n'));
}
