// The look of an annotation in an XFDF file: the PDF objects that draw it, as elements.
import { type Attributes, readMarkup } from '../../../../shared/markup';
import { asName, asText, entriesOf, pdfName, setEntry } from '../../../pdf/objects';
import {
  PDFArray,
  PDFBool,
  type PDFContext,
  PDFDict,
  PDFNumber,
  type PDFObject,
  PDFRawStream,
  PDFStream,
} from '../../../pdf/pdflib';
import { fromHex, latin1Bytes, toHex } from '../../../pdf/strings';
import { textString } from '../../../pdf/textString';
import { attributes, element } from './markup';

/** For a form that the editor has made. What several objects refer to stands in each of them. */
export const appearanceXml = (form: PDFObject) => `<DICT KEY="AP">${elementOf(form, 'N')}</DICT>`;

function elementOf(object: PDFObject | undefined, key?: string): string {
  const value = (name: string, text: string) => element(name, attributes({ KEY: key, VAL: text }));
  const holder = (name: string, content: string) => element(name, attributes({ KEY: key }), content);
  const entries = (dict: PDFDict) =>
    entriesOf(dict)
      .map(([name, entry]) => elementOf(entry, name))
      .join('');
  if (object instanceof PDFStream) {
    const data = element('DATA', attributes({ MODE: 'RAW', ENCODING: 'HEX' }), toHex(object.getContents()));
    return holder('STREAM', entries(object.dict) + data);
  }
  if (object instanceof PDFDict) return holder('DICT', entries(object));
  if (object instanceof PDFArray) {
    return holder(
      'ARRAY',
      object
        .asArray()
        .map((_, index) => elementOf(object.lookup(index)))
        .join(''),
    );
  }
  if (object instanceof PDFNumber) return value(Number.isInteger(object.asNumber()) ? 'INT' : 'FIXED', String(object));
  if (object instanceof PDFBool) return value('BOOL', String(object));
  const name = asName(object);
  return name === undefined ? value('STRING', asText(object) ?? '') : value('NAME', name);
}

/** No program nests objects deeper. */
const MOST_DEPTH = 50;

interface Open {
  key: string;
  object: PDFDict | PDFArray;
  /** Of a stream. */
  data?: Uint8Array;
}

/** The entries of /AP, as any program writes them. Nothing for what is no look. */
export function readAppearanceXml(xml: string, context: PDFContext): PDFDict | undefined {
  const open: Open[] = [];
  let data: { text: string; attributes: Attributes } | undefined;
  const add = (key: string, object: PDFObject | undefined) => {
    const holder = open.at(-1)?.object;
    if (!object || !holder) return;
    if (holder instanceof PDFArray) holder.push(object);
    else setEntry(holder, key, object);
  };

  for (const piece of readMarkup(xml)) {
    if (piece.kind === 'text') {
      if (data) data.text += piece.text;
      continue;
    }
    const name = piece.name.toUpperCase();
    const key = piece.attributes.get('KEY') ?? '';
    const isHolder = name === 'DICT' || name === 'STREAM' || name === 'ARRAY';
    if (piece.kind === 'start') {
      if (open.length > MOST_DEPTH) return undefined;
      if (name === 'DATA') data = { text: '', attributes: piece.attributes };
      else if (isHolder) open.push({ key, object: name === 'ARRAY' ? context.obj([]) : context.obj({}) });
      else add(key, simpleObject(name, piece.attributes.get('VAL') ?? '', context));
    } else if (name === 'DATA') {
      const stream = open.at(-1);
      if (stream && data) stream.data = dataIn(stream.object, data);
      data = undefined;
    } else if (isHolder) {
      const closed = open.pop();
      if (!open.length) return closed?.object instanceof PDFDict ? closed.object : undefined;
      if (closed) add(closed.key, closed.data ? streamOf(closed, context) : closed.object);
    }
  }
  return undefined;
}

function simpleObject(name: string, text: string, context: PDFContext): PDFObject | undefined {
  if (name === 'INT' || name === 'FIXED') return context.obj(Number(text) || 0);
  if (name === 'BOOL') return context.obj(text === 'true');
  if (name === 'NAME') return pdfName(text);
  return name === 'STRING' ? textString(text) : undefined;
}

/** As the stream's filters leave it, or decoded: then these are gone. */
function dataIn(entries: Open['object'], { text, attributes }: { text: string; attributes: Attributes }) {
  if (attributes.get('MODE') === 'FILTERED' && entries instanceof PDFDict) {
    setEntry(entries, 'Filter', undefined);
    setEntry(entries, 'DecodeParms', undefined);
  }
  return attributes.get('ENCODING') === 'ASCII' ? latin1Bytes(text) : fromHex(text);
}

function streamOf({ object, data = new Uint8Array() }: Open, context: PDFContext) {
  if (!(object instanceof PDFDict)) return undefined;
  setEntry(object, 'Length', data.length);
  return context.register(PDFRawStream.of(object, data));
}
