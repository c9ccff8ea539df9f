// The form data of ISO 19444-1.

import { localName, readMarkup } from '../../../shared/markup';
import { escapeXml } from '../../../shared/xml';
import type { FormValue, FormValues } from '../formValue';
import { answeredName, answerTexts, joinNames } from './answerText';

export function exportXfdf(values: FormValues, fileName: string): string {
  const fields = Object.entries(values).map(([name, value]) => {
    const texts = answerTexts(value).map(text => `<value>${escapeXml(text)}</value>`);
    return `    <field name="${escapeXml(name)}">${texts.join('')}</field>`;
  });
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<xfdf xmlns="http://ns.adobe.com/xfdf/" xml:space="preserve">',
    ...(fileName ? [`  <f href="${escapeXml(fileName)}"/>`] : []),
    '  <fields>',
    ...fields,
    '  </fields>',
    '</xfdf>',
    '',
  ].join('\n');
}

interface OpenField {
  /** The full one. */
  name: string;
  value: string[];
  /** The value with its formatting, which some programs write in place of the plain text. */
  'value-richtext': string[];
}

/** Fields may lie in one another, each with a part of the name. Without a value one says nothing. */
export function importXfdf(xml: string): FormValues {
  const answers = new Map<string, FormValue>();
  const fields: OpenField[] = [];
  let open: { name: 'value' | 'value-richtext'; text: string } | undefined;
  for (const part of readMarkup(xml)) {
    const name = part.kind === 'text' ? '' : localName(part.name).toLowerCase();
    const field = fields.at(-1);
    if (open) {
      const isFormatted = open.name !== 'value';
      if (part.kind === 'text') open.text += isFormatted && /^\s*\n\s*$/.test(part.text) ? '' : part.text;
      else if (part.kind === 'start') open.text += isFormatted && open.text && /^(?:p|br)$/.test(name) ? '\n' : '';
      else if (name === open.name) {
        field?.[open.name].push(open.text);
        open = undefined;
      }
    } else if (part.kind === 'start') {
      if (name === 'value' || name === 'value-richtext') open = { name, text: '' };
      if (name === 'field') {
        fields.push({
          name: joinNames(field?.name, part.attributes.get('name')),
          value: [],
          'value-richtext': [],
        });
      }
    } else if (part.kind === 'end' && name === 'field' && field) {
      fields.pop();
      const texts = field.value.length ? field.value : field['value-richtext'];
      if (!field.name || texts[0] === undefined) continue;
      answers.set(answeredName(field.name), texts.length > 1 ? texts : texts[0]);
    }
  }
  return Object.fromEntries(answers);
}
