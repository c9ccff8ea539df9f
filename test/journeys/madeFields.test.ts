/*
 * Puts form fields of many kinds on a page, once upright and once turned, and has the viewer draw
 * them. The fields are set directly in the document's state, not drawn by hand, so the test is
 * about showing them and not about the tools that make them. It passes when the viewer has
 * reported no errors.
 */
import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { FormField } from '../../src/core/forms/fields/formField';
import { numberedPages, serveViewer } from '../viewerPage/driveViewer';

const open = serveViewer();

/**
 * Rectangles are left, bottom, right and top in page units, counted from the lower left corner.
 * The two radio buttons share one name and thus form a group, told apart by their export values.
 * Ids are missing here because the test gives them out by position.
 */
const FIELDS: readonly Omit<FormField, 'id'>[] = [
  { kind: 'text', name: 'Nom', rect: [50, 700, 250, 725], defaultValue: 'Éloïse' },
  {
    kind: 'text',
    name: 'Prix',
    rect: [50, 660, 250, 685],
    align: 'right',
    inputFormat: {
      kind: 'number',
      format: { decimals: 2, separators: 2, parentheses: false, currency: ' €', currencyBefore: false },
    },
    appearance: { background: [1, 1, 0.8], textColor: [0, 0, 0.8], borderStyle: 'beveled', borderWidth: 2 },
  },
  { kind: 'checkbox', name: 'Accord', rect: [50, 620, 70, 640], defaultValue: 'checked' },
  { kind: 'radio', name: 'Groupe 1', rect: [100, 620, 120, 640], exportValue: 'a' },
  { kind: 'radio', name: 'Groupe 1', rect: [130, 620, 150, 640], exportValue: 'b' },
  { kind: 'dropdown', name: 'Ville', rect: [50, 580, 250, 600], options: ['Lyon', 'Paris'], defaultValue: 'Paris' },
  { kind: 'listbox', name: 'Choix', rect: [50, 500, 250, 560], options: ['Un', 'Deux', 'Trois'], multiSelect: true },
  { kind: 'signature', name: 'Signature 1', rect: [50, 420, 250, 480] },
  { kind: 'button', name: 'Bouton 1', rect: [50, 380, 160, 404], label: 'Envoyer' },
  { kind: 'text', name: 'Code', rect: [50, 340, 250, 360], comb: true, maxLength: 8, appearance: { font: 'Courier' } },
  { kind: 'text', name: 'Note', rect: [300, 600, 500, 700], multiline: true, fontSize: 12 },
];

test.each([
  ['as it stands', ''],
  ['turned', '/Rotate 90'],
])('new fields on a page %s', async (name, entries) => {
  const viewer = await open(numberedPages(1, { P1: entries }));
  const { page } = viewer;
  // On the upright page the entries are an empty string, and spreading that adds no property. Only
  // the turned page gives its fields a turn, to match its own.
  const fields = FIELDS.map(
    (field, at): FormField => ({ ...field, id: `f${at}`, ...(entries && { turn: 90 as const }) }),
  );
  await page.evaluate(fields => {
    const { app } = window.probe;
    app.doc.update(pages => pages.map(page => ({ ...page, fields })));
  }, fields);
  // Leaves time for the drawing, so that late errors are caught as well.
  await page.waitForTimeout(3000);
  writeFileSync(`/work/tmp/model/new-${name}.png`, await viewer.sheet(1).screenshot());
  expect(viewer.errors).toEqual([]);
});
