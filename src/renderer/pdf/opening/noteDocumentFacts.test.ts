/*
 * Checks the one line that noteDocumentFacts writes to the journal, with a made-up document and a
 * logEvent that records its calls.
 */
import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { noteDocumentFacts } from './noteDocumentFacts';
import type { DocumentSource } from './source';

test('the journal learns what made a file, but not the name that this program has put beside its own', async () => {
  const logEvent = vi.fn();
  playWindow([], { logEvent });
  // The line break becomes a space and all from the first spaced hyphen is cut, which leaves
  // "Writer 7". Creator is then the same and is not repeated.
  const info = {
    PDFFormatVersion: '1.7',
    IsAcroFormPresent: true,
    Title: 'Licenciement',
    Producer: 'Writer\n7 - Licenciement - Durand.odt (copie)',
    Creator: 'Writer 7',
  };
  const pdf = { numPages: 12, getMetadata: async () => ({ info }), getMarkInfo: () => Promise.reject(new Error()) };
  await noteDocumentFacts({ pdf, signatureCount: 0, encryption: {} } as unknown as DocumentSource);
  expect(logEvent.mock.calls.map(([{ message }]) => message)).toEqual([
    '12 page(s) · PDF 1.7 · formulaire · protégé · producteur « Writer 7 »',
  ]);
});
