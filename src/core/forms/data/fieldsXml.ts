// One element for each level of the fields' names.

import { localName, readMarkup } from '../../../shared/markup';
import { escapeXml } from '../../../shared/xml';
import { t } from '../../i18n';
import type { FormValues } from '../formValue';
import { answeredName, answerTexts, gatherAnswers, joinNames } from './answerText';

interface Level {
  texts: readonly string[];
  below: Map<string, Level>;
}

export function exportXml(values: FormValues): string {
  const root: Level = { texts: [], below: new Map() };
  for (const [name, value] of Object.entries(values)) {
    let level = root;
    for (const part of name.split('.')) {
      const next = level.below.get(part) ?? { texts: [], below: new Map() };
      level.below.set(part, next);
      level = next;
    }
    level.texts = answerTexts(value);
  }
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<fields xmlns:xfdf="http://ns.adobe.com/xfdf-transition/">',
    ...linesBelow(root, '  '),
    '</fields>',
    '',
  ].join('\n');
}

const linesBelow = (level: Level, indent: string): string[] =>
  Array.from(level.below).flatMap(([part, next]) => {
    const tag = elementName(part);
    const start = tag === part ? tag : `${tag} xfdf:original="${escapeXml(part)}"`;
    return [
      ...next.texts.map(text => `${indent}<${start}>${escapeXml(text)}</${tag}>`),
      ...(next.below.size ? [`${indent}<${start}>`, ...linesBelow(next, `${indent}  `), `${indent}</${tag}>`] : []),
    ];
  });

function elementName(part: string) {
  const name = part.replace(/[^\p{L}\p{Nd}_.-]/gu, '_');
  return /^[\p{L}_]/u.test(name) ? name : `_${name}`;
}

/** Of every element without others in it; the outermost gives no name. */
export function importXml(xml: string): FormValues {
  const found: [name: string, text: string][] = [];
  const open: { name: string; text: string; isLeaf: boolean }[] = [];
  let isEmpty = true;
  for (const part of readMarkup(xml)) {
    const element = open.at(-1);
    if (part.kind === 'text') {
      if (element) element.text += part.text;
    } else if (part.kind === 'start') {
      if (element) element.isLeaf = false;
      const own = isEmpty ? '' : (part.attributes.find(name => name.endsWith(':original')) ?? localName(part.name));
      open.push({ name: joinNames(element?.name, own), text: '', isLeaf: true });
      isEmpty = false;
    } else {
      open.pop();
      if (element?.isLeaf && element.name) found.push([answeredName(element.name), element.text]);
    }
  }
  if (isEmpty) throw new Error(t('XML attendu : un élément <fields> qui contient les champs'));
  return gatherAnswers(found);
}
