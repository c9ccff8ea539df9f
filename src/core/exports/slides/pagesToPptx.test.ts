import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { pngFile } from '../../pdf/pngFile';
import { pagesToPptx } from './pagesToPptx';
import type { SlidePage } from './slideText';

const image = pngFile(1, 1, { bytes: new Uint8Array([0]), count: 1 });
const A4 = { image, width: 595.28, height: 841.89 };

async function partsOf(pages: readonly SlidePage[]) {
  const parts = Object.entries(unzipSync(await pagesToPptx(pages)));
  return new Map(parts.map(([name, bytes]) => [name, /\.(xml|rels)$/.test(name) ? strFromU8(bytes) : '']));
}

test('every part of a presentation is announced and leads to parts that are there', async () => {
  const parts = await partsOf([A4, A4]);
  expect([...parts.keys()][0]).toBe('[Content_Types].xml');
  const announced = parts.get('[Content_Types].xml')?.matchAll(/PartName="\/([^"]+)"/g) ?? [];
  const xml = [...parts.keys()].filter(name => /^ppt\/(?!.*_rels).*\.xml$/.test(name));
  expect(Array.from(announced, ([, name]) => name).sort()).toEqual(xml.sort());

  for (const [name, text] of parts) {
    if (!name.endsWith('.rels')) continue;
    const base = `package://x/${name.replace(/_rels\/([^/]*)\.rels$/, '$1')}`;
    for (const [, target] of text.matchAll(/Target="([^"]+)"/g)) {
      expect(parts.has(new URL(target as string, base).pathname.slice(1)), `${target} of ${name}`).toBe(true);
    }
    const used = parts.get(new URL(base).pathname.slice(1))?.matchAll(/r:(?:id|embed)="([^"]+)"/g) ?? [];
    for (const [, id] of used) expect(text).toContain(`Id="${id}"`);
  }
});

test.each([
  [595.28, 841.89, 7_560_056, 10_692_003],
  [36, 36, 914_400, 914_400],
  [5000, 1000, 51_206_400, 10_241_280],
  [5000, 10, 51_206_400, 914_400],
])('a page of %d × %d points gives slides that PowerPoint opens', async (width, height, cx, cy) => {
  const parts = await partsOf([{ image, width, height }]);
  expect(parts.get('ppt/presentation.xml')).toContain(`<p:sldSz cx="${cx}" cy="${cy}"/>`);
});

test('texts lie where the page has them, on a smaller page in the middle of the slide too', async () => {
  const look = { size: 12, font: 'Arial', family: 'helvetica', bold: false, italic: false, color: [0, 0, 0] } as const;
  const lines = [
    { runs: [{ text: 'A & \u0001B', ...look }], tabs: [] },
    { runs: [{ text: 'C', ...look }], tabs: [], step: 20 },
  ];
  const texts = [{ lines, x: 100, y: 50, width: 200, height: 60, align: 'left' as const }];
  const parts = await partsOf([A4, { image, width: 841.89, height: 595.28, texts }]);
  const slide = parts.get('ppt/slides/slide2.xml') ?? '';
  // The landscape page is 595.28 points wide here, and 420.91 high.
  const scale = 595.28 / 841.89;
  const top = (841.89 - 595.28 * scale) / 2;
  const [x, y] = [100 * scale, top + 50 * scale].map(points => Math.round(points * 12_700));
  expect(slide).toContain(`<a:off x="${x}" y="${y}"/>`);
  expect(slide.match(/<a:t>[^<]*<\/a:t>/g)).toEqual(['<a:t>A &amp; B</a:t>', '<a:t>C</a:t>']);
  expect(slide).toContain(`sz="${Math.round(1200 * scale)}"`);
});
