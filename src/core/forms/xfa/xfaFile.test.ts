import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { catalogOf, partAt } from '../signatureFields';
import { readXml, writeXml } from './editableXml';
import { splitXfaStream } from './splitXfaStream';
import { packetsOf } from './xfaFile';

test('a form in Latin-1 keeps its letters, and no longer says that it is', async () => {
  const xml = '<?xml version="1.0" encoding="ISO-8859-1"?><xdp:xdp><template>Prénom</template></xdp:xdp>';
  const file = handmade('A', { catalog: '/AcroForm @form', form: '<</Fields[]/XFA @xfa>>', xfa: `<<>> stream ${xml}` });
  const doc = await openPdf(await splitXfaStream(file));
  const form = partAt(catalogOf(doc), 'AcroForm');
  const packets = form && Object.fromEntries(packetsOf(doc, form));
  expect(packets).toMatchObject({
    preamble: '<?xml version="1.0"?><xdp:xdp>',
    template: '<template>Prénom</template>',
  });
});

test.each(['<a>'.repeat(100_000), '</a><b>x<c></b>', '<a>1 < 2</a>'])('what no form holds is written as it was', xml =>
  expect(writeXml(readXml(xml))).toBe(xml),
);
