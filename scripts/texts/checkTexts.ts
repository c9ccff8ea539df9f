import { basename } from 'node:path';
import { checkRow, valuesOf } from './checkRow.ts';
import type { FoundTexts, Use } from './findTexts.ts';
import { formatRow, type TextsFile } from './rows.ts';

/** What is wrong between the texts of the code and their rows, each with its place and what to do. */
export function checkTexts({ uses, literals, faults }: FoundTexts, files: readonly TextsFile[]): string[] {
  const all = [...faults];
  const used = new Set(uses.map(use => use.text));
  const known = new Map<string, { place: string; line: string }>();

  for (const { path, rows } of files) {
    for (const [index, row] of rows.entries()) {
      const [french] = row;
      const place = `src/shared/texts/${basename(path)}:${index + 2}`;
      const line = formatRow(row);
      const first = known.get(french);
      if (first) all.push(`${place} and ${first.place} differ. Keep one of them:`, `  ${line}`, `  ${first.line}`);
      else known.set(french, { place, line });

      const unmarked = literals.get(french);
      if (!used.has(french) && unmarked) all.push(`${unmarked()}: write french('…') around « ${french} ».`);
      else if (!used.has(french)) all.push(`${place}: nothing uses « ${french} ». Delete the row.`);
      all.push(...checkRow(row).map(fault => `${place}: ${fault}`));
    }
  }

  for (const { text, place, values } of uses) {
    const missing = values && valuesOf(text).filter(name => !values.includes(name));
    if (missing?.length)
      all.push(`${place}: no value for ${missing.map(name => `{${name}}`).join(' ')} in « ${text} ».`);
  }

  const missing = uses.filter(use => !known.has(use.text));
  all.push(...missing.map(({ text, place }) => `${place}: no row for « ${text} ».`));
  if (missing.length > 0)
    all.push('Rows to translate and add to src/shared/texts/FEATURE.json:', ...newRows(missing, files));
  return all;
}

/** Lines to paste. Often the row is there and only an apostrophe or a space differs: they take over its translations. */
function newRows(missing: readonly Use[], files: readonly TextsFile[]) {
  const loosely = (text: string) => text.replaceAll('’', "'").replace(/\s+/g, ' ').trim();
  const alike = new Map(files.flatMap(({ rows }) => rows.map(row => [loosely(row[0]), row.slice(1)])));
  return Array.from(
    new Set(missing.map(use => use.text)),
    text => `  ${formatRow([text, ...(alike.get(loosely(text)) ?? ['', '', ''])])},`,
  );
}
