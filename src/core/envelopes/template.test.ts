import { expect, test } from 'vitest';
import { latin1Bytes } from '../pdf/strings';
import { parseFieldList, readEnvelopeTemplate, templateLook } from './template';

const sound = { id: 'a', name: 'A', description: '', color: '#1F4e79', fields: ['Service'] };
const background = { kind: 'png', data: 'YWI=' };

test.each<[why: string, stored: unknown, read: unknown]>([
  ['no record', [sound], undefined],
  ['no name', { ...sound, name: 7 }, undefined],
  ['no fields', { ...sound, fields: undefined }, undefined],
  ['one that came with the program', { ...sound, builtin: true }, undefined],
  ['the id of one that came with the program', { ...sound, id: 'standard' }, undefined],
  ['a colour by its name', { ...sound, color: 'red' }, { ...sound, color: '#0d182c' }],
  ['fields without words', { ...sound, fields: [' ', 5, 'Service', null] }, sound],
  ['an unknown background', { ...sound, background: { ...background, kind: 'gif' }, textTop: 0.5 }, sound],
  ['a background without data', { ...sound, background: { kind: 'pdf', data: {} } }, sound],
  ['a place that is none', { ...sound, background, textTop: '5' }, { ...sound, background }],
  ['a place beyond the page', { ...sound, background, textTop: 7 }, { ...sound, background }],
  ['plans that are none', { ...sound, protectionPlanId: {}, signaturePlanId: 'p' }, { ...sound, signaturePlanId: 'p' }],
])('of a stored template, what is unsound is left out: %s', (_, stored, read) => {
  expect(readEnvelopeTemplate(stored)).toEqual(read);
});

test('fields are typed one a line, and a template gives the look of its cover', () => {
  expect(parseFieldList('Destinataire\r\n Destinataire \n\nObjet')).toEqual(['Destinataire', 'Objet']);
  const template = readEnvelopeTemplate({ ...sound, background, textTop: 0.5 });
  expect(template && templateLook(template)).toEqual({
    color: '#1F4e79',
    background: { kind: 'png', bytes: latin1Bytes('ab') },
    textTop: 0.5,
  });
});
