import { expect, test } from 'vitest';
import { needsWeb } from './needsWeb';

test.each([
  ['<img alt="a" src="https://example.org/a.png">', true],
  ["<p style='background: url(//example.org/a.png)'>", true],
  ['<link href=https://example.org/a.css rel=stylesheet>', true],
  ['<img src="a.png"><a href="https://example.org">lien</a><link rel="canonical" href="https://example.org">', false],
])('%s', (html, expected) => expect(needsWeb(html)).toBe(expected));
