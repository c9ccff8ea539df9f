/*
 * Runs seenOnLayers over one handmade page with seven texts, where layer h is switched off and
 * layer s is left on. The engine reads the items, the filter drops those on hidden layers, and the
 * objects of the file are compared from before and after.
 */
import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { enginePage, startPdf } from '../opening/engine';
import { objectsOf } from '../opening/objectsOf';
import { seenOnLayers } from './seenOnLayers';

const show = (text: string, y: number) => `BT /F 20 Tf 20 ${y} Td (${text}) Tj ET`;

test('text of hidden layers is not there to be selected, wherever a page has it, and the file stays as it is', async () => {
  // With h off, Not (not h, and s) shows its text, while All (AllOn) hides it. "hidden" and "seen"
  // both start at 20, 150, so only their letters tell them apart: "seen" has no h, so the hidden
  // letter there does not count against it.
  const { pdf, destroy } = await startPdf(
    handmade('A', {
      catalog: '/OCProperties<</OCGs[@h @s]/D<</OFF[@h]>>>>',
      h: '<</Type/OCG/Name(h)>>',
      s: '<</Type/OCG/Name(s)>>',
      not: '<</Type/OCMD/OCGs[@h @s]/VE[/And[/Not @h]@s]>>',
      all: '<</Type/OCMD/OCGs[@h @s]/P/AllOn>>',
      A: '/Resources<</Font<</F @font>>/Properties<</H @h/S @s/Not @not/All @all>>/XObject<</X @form/Y @caller>>>>',
      Atext: `<<>> stream /OC/H BDC ${show('hidden', 150)} EMC /OC/S BDC ${show('seen', 150)} EMC /OC/Not BDC ${show('both', 120)} EMC
        /OC/All BDC ${show('all', 90)} EMC /X Do /OC/H BDC /Y Do EMC ${show('plain', 9)}`,
      form: `<</Type/XObject/Subtype/Form/BBox[0 0 300 200]/OC @h/Resources<</Font<</F @font>>>>>> stream ${show('form', 60)}`,
      caller: `<</Type/XObject/Subtype/Form/BBox[0 0 300 200]/Resources<</Font<</F @font>>>>>> stream ${show('drawn', 30)}`,
    }),
  );
  onTestFinished(destroy);
  const view = { pdf, pageIndex: 0, contentConfig: pdf.getOptionalContentConfig() };
  const doc = await objectsOf(pdf);
  const objects = () => doc.context.enumerateIndirectObjects().map(([ref, object]) => `${ref} ${object}`);
  const before = objects();
  // Marked content adds items without a str, which the filter lets through and the next line
  // drops.
  const { items } = await (await enginePage(pdf, 0)).getTextContent({ includeMarkedContent: true });
  const seen = items.filter(await seenOnLayers(view)).flatMap(item => ('str' in item && item.str.trim()) || []);
  expect(seen).toEqual(['seen', 'both', 'plain']);
  expect(objects()).toEqual(before);
});
