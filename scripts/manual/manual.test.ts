/*
 * Checks that each language's folder holds exactly the files that the contents name, that their
 * links lead to one another or to https addresses, and that small samples of Markdown give the
 * expected HTML.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import contents from '../../docs/contents.json';
import { LOCALES } from '../../src/core/i18n.ts';
import { DOCS } from './manualPage.ts';
import { toHtml } from './markdown.ts';

/**
 * Two levels are flattened, the pairs and their lists: { a: ['b', 'c'] } becomes a, b, c.
 */
const sections = Object.entries(contents).flat(2);

test.each(Object.keys(LOCALES))('the manual has its sections, and its links lead to them: %s', language => {
  const files = sections.map(name => `${name}.md`);
  expect(readdirSync(join(DOCS, language)).sort()).toEqual(files.sort());
  const lost = files.flatMap(file => {
    const text = readFileSync(join(DOCS, language, file), 'utf8');
    const targets = [...text.matchAll(/\]\(([^)]+)\)/g)].map(([, target = '']) => target);
    return targets
      .filter(target => !/^https:/.test(target) && !files.includes(target))
      .map(target => `${file}: ${target}`);
  });
  // Comparing with an empty list makes a failure print every lost link with its file.
  expect(lost).toEqual([]);
});

// The link function puts targets in capitals, which shows that it gets them already escaped: b&c
// comes out as B&AMP;C.
test.each([
  [
    '# A & B\n\nUn [lien](s-a.md?b&c)\nsur **deux** lignes.',
    '<h2>A &amp; B</h2>\n<p>Un <a href="S-A.MD?B&AMP;C">lien</a> sur <b>deux</b> lignes.</p>',
  ],
  ['`<a> **b**`', '<p><code>&lt;a&gt; **b**</code></p>'],
  ['- un\n  deux\n- trois', '<ul><li>un deux</li><li>trois</li></ul>'],
  ['1. un\n2. deux', '<ol><li>un</li><li>deux</li></ol>'],
  [
    '| a | b |\n| - | - |\n| 1 \\| 2 | |',
    '<table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td>1 | 2</td><td></td></tr></tbody></table>',
  ],
])('%j becomes HTML', (markdown, html) => {
  expect(toHtml(markdown, 2, target => target.toUpperCase())).toBe(html);
});
