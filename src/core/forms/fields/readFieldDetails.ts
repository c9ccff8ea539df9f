// What can be changed of a field of the file, and isn't told by its widget: read once its properties open.
import { compact, unlessEmpty } from '../../../shared/compact';
import { parseDefaultAppearance } from '../../comments/file/defaultAppearance';
import { borderWidthOf, colorAt } from '../../comments/file/entryValues';
import { asDict, dictAt, nameAt, refOfId, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { nameList, type PageNumberOf, readActionDict } from '../actions/actionDict';
import { answerStyle, fontsNamed, writtenStyle } from '../answers/answerStyle';
import { parseCalculationScript } from '../calculation/parseCalculationScript';
import { actionScript } from '../file/fieldScripts';
import { formOf } from '../file/fieldTree';
import { fieldFlags, fieldType } from '../file/fieldType';
import { fieldOf } from '../file/formFields';
import { parseFormatScript, parseFormatScripts } from '../formats/parseFormatScripts';
import { BORDERS, SIGNS } from '../writing/fieldLook';
import { TRIGGERS } from '../writing/widgetEntries';
import type { FieldDetails } from './fieldDetails';
import type { FieldAppearance, FieldLock, FieldTrigger } from './formField';

const keyOf = <Key extends string>(codes: Readonly<Record<Key, string>>, code: string | undefined) =>
  (Object.keys(codes) as Key[]).find(key => codes[key] === code);

const FONTS = {
  Helvetica: /^(Helv|Helvetica|Arial(MT)?)$/,
  Times: /^(TiRo|Times-Roman|TimesNewRoman(PS)?(MT)?)$/,
  Courier: /^(Cour|Courier|CourierNew(PS)?(MT)?)$/,
};

function fontOf(widget: PDFDict, form: PDFDict | undefined): FieldAppearance['font'] {
  const { fontName } = answerStyle(writtenStyle(widget, form));
  const name = nameAt(fontsNamed(fontName, widget, form)[0]?.dict, 'BaseFont') ?? fontName;
  return (Object.keys(FONTS) as (keyof typeof FONTS)[]).find(font => FONTS[font].test(name));
}

function lookOf(widget: PDFDict, form: PDFDict | undefined): FieldAppearance {
  const look = dictAt(widget, 'MK');
  const width = borderWidthOf(widget) ?? 1;
  return compact({
    border: (look && width > 0 && colorAt(look, 'BC')) || null,
    borderWidth: width,
    borderStyle: keyOf(BORDERS, nameAt(dictAt(widget, 'BS'), 'S')) ?? 'solid',
    background: (look && colorAt(look, 'BG')) ?? null,
    textColor: parseDefaultAppearance(writtenStyle(widget, form)).color ?? [0, 0, 0],
    font: fontOf(widget, form),
  });
}

function lockOf(field: PDFDict): FieldLock | undefined {
  const lock = dictAt(field, 'Lock');
  const action = (['All', 'Include', 'Exclude'] as const).find(action => action === nameAt(lock, 'Action'));
  return lock && action && { action, fields: action === 'All' ? [] : nameList(lock, 'Fields') };
}

function triggersOf(widget: PDFDict, pageNumberOf?: PageNumberOf) {
  const dicts = dictAt(widget, 'AA');
  const found = (Object.keys(TRIGGERS) as FieldTrigger[]).flatMap(trigger => {
    // A click also does what a button's own action says.
    const dict = dictAt(dicts, TRIGGERS[trigger]) ?? (trigger === 'click' ? dictAt(widget, 'A') : undefined);
    return dict ? { trigger, action: readActionDict(dict, pageNumberOf) } : [];
  });
  return {
    actions: unlessEmpty(found.filter(({ action }) => action.kind !== 'none')),
    triggers: unlessEmpty(found.flatMap(({ trigger, action }) => (action.kind === 'none' ? trigger : []))),
  };
}

/** `origin` is the `objectId` of its widget. */
export function readFieldDetails(doc: PDFDocument, origin: string, pageNumberOf?: PageNumberOf): FieldDetails {
  const ref = refOfId(origin);
  const widget = ref && asDict(doc.context.lookup(ref));
  if (!widget) return { features: {}, kept: {} };
  const field = fieldOf(widget);
  const type = fieldType(field);
  const has = fieldFlags(field);
  const appearance = lookOf(widget, formOf(doc));
  const { actions, triggers } = triggersOf(widget, pageNumberOf);
  const checkStyle = type === 'checkbox' ? keyOf(SIGNS, textAt(dictAt(widget, 'MK'), 'CA')) : undefined;

  const [typed, shown, checked, sum] = (['K', 'F', 'V', 'C'] as const).map(key => actionScript(field, key).trim());
  const calculation = sum ? parseCalculationScript(sum) : undefined;
  const isChosen = calculation && calculation.kind !== 'script';
  const isOwnFormat = !!(typed || shown || checked) && !parseFormatScripts(typed ?? '', shown ?? '', checked ?? '');

  return {
    features: compact({
      appearance,
      actions,
      checkStyle,
      doNotScroll: (type === 'text' && has('doNotScroll')) || undefined,
      richText: (type === 'text' && has('richText')) || undefined,
      calculation: isChosen ? calculation : undefined,
      format: (isChosen && parseFormatScript(shown ?? '')) || undefined,
      lock: type === 'signature' ? lockOf(field) : undefined,
    }),
    kept: compact({
      font: appearance.font ? undefined : true,
      checkStyle: type === 'checkbox' && !checkStyle ? true : undefined,
      inputFormat: isOwnFormat || undefined,
      calculation: (!!sum && !isChosen) || undefined,
      triggers,
    }),
  };
}
