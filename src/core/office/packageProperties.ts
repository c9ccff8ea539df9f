import { t } from '../i18n';
import type { PutProperty } from './officeProperties';
import type { Parts } from './readStyles';
import { readXmlPart } from './readXmlPart';

const local = (tag: string) => tag.slice(tag.indexOf(':') + 1);
const truth = (isTrue: boolean) => (isTrue ? t('Oui') : t('Non'));
/** Of an ISO date and time. */
const day = (text: string) => text.trim().slice(0, 10);

function typedValue(type: string, text: string) {
  if (type === 'bool' || type === 'boolean') return truth(/^(?:1|true)$/i.test(text.trim()));
  return type === 'filetime' || type === 'date' ? day(text) : text;
}

export async function readOpenXml(parts: Parts, put: PutProperty) {
  put('Category', await elementText(parts, 'docProps/core.xml', 'category'));
  put('Company', await elementText(parts, 'docProps/app.xml', 'Company'));
  put('Manager', await elementText(parts, 'docProps/app.xml', 'Manager'));

  let property: { name: string; type?: string; text: string } | undefined;
  await readXmlPart(parts.get('docProps/custom.xml'), {
    open(tag, { name = '' }) {
      if (local(tag) === 'property') property = { name, text: '' };
      else if (property) property.type ??= local(tag);
    },
    text(text) {
      if (property?.type) property.text += text;
    },
    close(tag) {
      if (local(tag) !== 'property' || !property) return;
      put(property.name, typedValue(property.type ?? '', property.text));
      property = undefined;
    },
  });
}

/** Of the first element of this name. */
async function elementText(parts: Parts, part: string, name: string) {
  let [found, isInside] = ['', false];
  await readXmlPart(parts.get(part), {
    open(tag) {
      if (local(tag) === name) isInside = !found;
    },
    text(text) {
      if (isInside) found += text;
    },
    close(tag) {
      if (local(tag) === name) isInside = false;
    },
  });
  return found;
}

export async function readOpenDocument(parts: Parts, put: PutProperty) {
  let property: { name: string; type: string; text: string } | undefined;
  await readXmlPart(parts.get('meta.xml'), {
    open(tag, attributes) {
      if (tag !== 'meta:user-defined') return;
      property = { name: attributes['meta:name'] ?? '', type: attributes['meta:value-type'] ?? 'string', text: '' };
    },
    text(text) {
      if (property) property.text += text;
    },
    close(tag) {
      if (tag !== 'meta:user-defined' || !property) return;
      put(property.name, typedValue(property.type, property.text));
      property = undefined;
    },
  });
}
