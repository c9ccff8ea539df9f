/*
 * Small handmade PDFs go through the real engine in Node, to check what is read from a page: its
 * text, its form widgets, and the message for bytes that are no PDF. Each test builds its file
 * from a few objects, loads it with `load`, and compares the readings with values that follow from
 * those objects.
 */
import '../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { describeLoadError } from './describeLoadError';
import { loadPdf } from './engine';
import { formWidgets } from './formWidgets';
import { pageTextLength, textBoxes, textUnder } from './pageText';

/**
 * Leaves the closing of the document to the end of the test, whether that passes or fails.
 */
async function load(objects: Record<string, string>) {
  const { pdf, destroy } = await loadPdf(handmade('A', objects));
  onTestFinished(destroy);
  return pdf;
}

test('what is no PDF is said to be none', async () => {
  expect(await loadPdf(new TextEncoder().encode('Bonjour')).catch(describeLoadError)).toBe(
    "ce fichier n'est pas un PDF valide",
  );
});

test('where the upright text of a page lies, and what it says there', async () => {
  const pdf = await load({
    font: '<</Type/Font/Subtype/Type1/BaseFont/Courier>>',
    Atext: '<<>> stream BT /F 10 Tf 20 100 Td (abcdef) Tj 0 1 -1 0 200 20 Tm (turned) Tj ET',
  });
  // Courier advances 0.6 of the font size: six characters at size 10 take 36, from 20 to 56. The
  // turned text gets no box.
  expect(await textBoxes(pdf, 0)).toEqual([[20, 97.8, 56, 108.5].map(value => expect.closeTo(value))]);
  // The zone starts at 26, where the "a" ends. The length counts turned text too: 6 + 6 = 12.
  expect([await textUnder(pdf, 0, [[26, 0, 300, 200]]), await pageTextLength(pdf, 0)]).toEqual(['bcdef', 12]);
});

test('the widgets of a page, read once', async () => {
  // The field flags are sums of bits: 4098 is 4096 (multiline) and 2 (required), 131072 makes a
  // combo box, 65536 a push button.
  const pdf = await load({
    A: '/Annots[@sum @box @list @button @nameless]',
    sum: widget(
      '/FT/Tx/T(sum)/V(12)/Q 2/Ff 4098/MaxLen 8/TU(Total)/AA<</F<</S/JavaScript/JS(AFNumber_Format\\(0, 1, 0, 0, "", true\\);)>>>>',
    ),
    box: widget('/FT/Btn/T(box)/AA<</V<</S/JavaScript/JS(check)>>>>'),
    list: widget('/FT/Ch/T(list)/Ff 131072/Opt[[(a)(Alpha)]]/V(a)'),
    button: widget('/FT/Btn/T(button)/Ff 65536'),
    nameless: widget('/FT/Tx'),
  });
  // `toBe` asks for the very same promise, not just an equal result.
  expect(formWidgets(pdf, 0)).toBe(formWidgets(pdf, 0));
  // Four results for five annotations: the list has to match in length, so the widget without a
  // name must be missing.
  expect(await formWidgets(pdf, 0)).toMatchObject([
    {
      id: expect.stringMatching(/^\d+R$/),
      type: 'text',
      value: '12',
      align: 'right',
      multiline: true,
      required: true,
      maxLen: 8,
      tooltip: 'Total',
      inputFormat: { kind: 'number' },
      customScripts: false,
    },
    { type: 'checkbox', exportValue: 'Yes', customScripts: true },
    { type: 'choice', combo: true, options: [{ value: 'a', label: 'Alpha' }] },
    { type: 'button', customScripts: false },
  ]);
});
