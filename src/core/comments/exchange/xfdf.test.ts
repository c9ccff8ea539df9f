import { expect, test } from 'vitest';
import { createBinaries } from '../../document/binaries';
import { pngFile } from '../../pdf/pngFile';
import type { Annotation } from '../annotation';
import { exportCommentsXfdf } from './exportCommentsXfdf';
import { importCommentsXfdf } from './importCommentsXfdf';

const DAY = '2026-01-02T03:04:05.000Z';
const binaries = createBinaries();
const written = { author: 'Zoé "Z" Łódź', created: DAY, modified: DAY, contents: 'a < b\n\t& c' } as const;
const common = { ...written, color: [1, 0.2, 0], opacity: 0.4 } as const;
const rect = [10.123456, 20, 110, 60.5] as const;
const line = { width: 2.5, dash: 'dashdot' } as const;
const text = {
  rect,
  rotation: 90,
  fontSize: 14,
  font: { family: 'times', bold: true },
  text: { align: 'right', lineHeight: 1.5, underline: true, underlineStyle: 'double' },
  runs: [{ text: 'a < b', italic: true }, { text: '\n\t& c' }],
} as const;
const points = [
  [0, 0],
  [9, 9.5],
  [50, 3],
] as const;

const KINDS = [
  { kind: 'highlight', quads: [rect, [10, 0, 13, 12]], rotation: 90 },
  { kind: 'underline', quads: [rect], squiggly: true },
  { kind: 'strikeout', quads: [rect], subject: 'À supprimer', locked: true, marked: true, migrated: 'unset' },
  { kind: 'note', at: [1, 200], icon: 'Key' },
  {
    kind: 'note',
    at: [1, 200],
    icon: 'Help',
    attachment: {
      name: 'été.txt',
      binary: binaries.keep(Uint8Array.of(0, 1, 255)),
      mime: 'text/plain',
      size: 3,
      description: 'Annexe',
    },
  },
  { kind: 'caret', at: [100.777, 200.1], size: 11.04 },
  { kind: 'freetext', ...text, fixedWidth: true, border: { ...line, color: [0, 0, 1] }, fill: [0, 1, 0] },
  { kind: 'freetext', rect, rotation: 0, fontSize: 12, text: { align: 'justify' } },
  {
    kind: 'callout',
    ...text,
    ...line,
    tip: [190, 90],
    fill: null,
    tipStyle: 'circle',
    frameStyle: 'cloudy',
    knee: true,
  },
  { kind: 'callout', rect, rotation: 0, fontSize: 9, width: 3, tip: [50, 40], frameStyle: 'none', tipStyle: 'none' },
  { kind: 'rectangle', rect, ...line, fill: [0, 1, 0], cloudy: 2 },
  { kind: 'ellipse', rect, width: 1 },
  { kind: 'line', from: [0, 0], to: [9, 9], width: 1, dash: 'dense', ends: ['butt', 'slash'] },
  { kind: 'arrow', from: [0, 0], to: [9, 9], ...line },
  { kind: 'ink', strokes: [[[1, 1]], points], ...line },
  { kind: 'polygon', points, width: 1, fill: [1, 1, 1] },
  { kind: 'cloud', points, ...line, intensity: 2 },
  { kind: 'polyline', points, width: 1, dash: 'longdash' },
  { kind: 'stamp', rect, rotation: 270, label: 'Reçu le', sublabel: 'à 10 h', subject: 'Courrier' },
  {
    kind: 'stamp',
    rect,
    rotation: 0,
    label: 'Signature',
    image: { format: 'png', binary: binaries.keep(pngFile(1, 1, { bytes: Uint8Array.of(9, 9, 9), count: 3 })) },
  },
] as const;

const decoder = new TextDecoder();
const withoutIds = (xfdf: Uint8Array) => decoder.decode(xfdf).replace(/opdf-(?:rep-)?[\w-]+/g, 'id');
const comments = KINDS.map((own, index) => ({ id: `opdf-${index}`, ...common, ...own }) as unknown as Annotation);

const close = (value: unknown): unknown =>
  JSON.parse(
    JSON.stringify(value, (key, part) =>
      key === 'id' ? undefined : typeof part === 'number' ? Math.round(part * 1e3) / 1e3 : part,
    ),
  );

test.each(comments)('a comment comes back whole: $kind', async comment => {
  const file = exportCommentsXfdf([{ annotations: [] }, { annotations: [comment] }], 'a.pdf', binaries);
  const { byPage, ...counts } = await importCommentsXfdf(file, 2, binaries);
  const [read] = byPage.get(1) ?? [];
  expect(counts).toEqual({ imported: 1, ignored: 0, ignoredKinds: [] });
  expect(close(read)).toEqual(close(comment));
  const again = exportCommentsXfdf([{ annotations: [] }, { annotations: [read as Annotation] }], 'a.pdf', binaries);
  expect(withoutIds(again)).toBe(withoutIds(file));
});
