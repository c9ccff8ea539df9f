import { expect, test } from 'vitest';
import { XFA_PACKETS } from '../../../../test/fixtures/xfaForm';
import { splitXdp } from './splitXdp';

const xdp = (content: string) => `<xdp:xdp xmlns:xdp="a">${content}</xdp:xdp>`;

test.each([
  ['a form whose comments, scripts and attributes hold signs of tags', XFA_PACKETS],
  [
    'elements with a prefix, an empty one, and one within another of its name',
    {
      preamble: '<xdp:xdp xmlns:xdp="a">',
      subform: '<t:subform><t:subform/><t:subform>x</t:subform></t:subform>',
      pdf: '\n<pdf/>',
      postamble: '</xdp:xdp>\n',
    },
  ],
])('%s is split into its elements, to the last sign', (_, packets) => {
  const parts = Object.entries(packets).map(([name, text]) => ({ name, text }));
  expect(splitXdp(parts.map(({ text }) => text).join(''))).toEqual(parts);
});

test.each(['', '<template/>', xdp('<template><a></template'), xdp('<template>'), xdp('</template>'), '<xdp:xdp><!-- '])(
  '%s is no package',
  xml => expect(splitXdp(xml)).toBeNull(),
);
