/*
 * Keeps the user's default text style in storage as JSON and fills the slice that new texts take
 * their style from. What is read back goes through parseTextDefault, so a damaged entry falls back
 * to the built-in style. Saving writes to storage alone and leaves a loaded slice as it is. The
 * font families stay empty until they are asked for.
 */
import { DEFAULT_TEXT_STYLE, type TextStyle } from '../../../core/textStyle/textStyle';
import { clamp } from '../../../shared/clamp';
import { compact } from '../../../shared/compact';
import { between, type Check, isRecord, oneOf, parseJson } from '../../../shared/json';
import type { AppWindow } from '../../window/appWindow';
import type { Slice } from '../../window/slices';
import { readStored, removeStored, writeStoredJson } from '../storage/storage';

const KEY = 'ostrel.texte.styleParDefaut';

const isNumber: Check = value => typeof value === 'number' && Number.isFinite(value);
const isColor: Check = value => Array.isArray(value) && value.length === 3 && value.every(between(0, 1));

/** Null for what is no style. Of one that is, settings that make no sense are left out. */
export function parseTextDefault(stored: string | undefined): TextStyle | null {
  const style = parseJson(stored);
  if (!isRecord(style) || typeof style.family !== 'string' || !style.family) return null;
  if (!between(1, 500)(style.size) || !isColor(style.color)) return null;

  const kept = (key: keyof TextStyle, check: Check) => (check(style[key]) ? style[key] : undefined);
  // Only true passes: a stored false is treated like a missing setting.
  const isOn = oneOf([true]);
  const within = (key: keyof TextStyle, least: number, most: number, usual: number) => {
    const value = kept(key, isNumber) as number | undefined;
    // The usual value counts as not set, and one out of range is pulled to the nearer limit: an
    // hScale of 100 is left out, 10 becomes 25. A lineHeight out of range is dropped instead.
    return value === undefined || value === usual ? undefined : clamp(value, least, most);
  };
  // Looked up first because outlineColor is kept only along with an outline.
  const outline = kept('outline', isOn);
  return compact({
    family: style.family,
    size: style.size,
    bold: style.bold === true,
    italic: style.italic === true,
    color: style.color,
    underline: kept('underline', isOn),
    strike: kept('strike', isOn),
    align: kept('align', oneOf(['center', 'right'])),
    underlineStyle: kept('underlineStyle', oneOf(['double', 'thick', 'dotted', 'dashed'])),
    script: kept('script', oneOf(['super', 'sub'])),
    outline,
    outlineColor: outline && kept('outlineColor', isColor),
    lineHeight: kept('lineHeight', between(0.5, 5)),
    charSpacing: within('charSpacing', -5, 20, 0),
    hScale: within('hScale', 25, 400, 100),
  }) as TextStyle;
}

export const loadTextDefault = () => parseTextDefault(readStored(KEY)) ?? DEFAULT_TEXT_STYLE;
/**
 * An entry that can't be parsed as a style counts as none, in step with loadTextDefault.
 */
export const hasTextDefault = () => !!parseTextDefault(readStored(KEY));

/** Without a style, the built-in one is the default again. */
export function saveTextDefault(style: TextStyle | null) {
  if (!style) return removeStored(KEY);
  // Justified is no default that parseTextDefault would take back, so the style is stored without
  // its alignment.
  const { align, ...rest } = style;
  writeStoredJson(KEY, align === 'justify' ? rest : style);
}

export const textStyles: Slice<{
  /** Of the texts that are added next. */
  next: TextStyle;
  /** This style is the user's own default. */
  isKept: boolean;
  /** The families of this computer, once `listFonts` has asked for them. */
  installed: readonly string[];
}> = {
  load: () => ({ next: loadTextDefault(), isKept: hasTextDefault(), installed: [] }),
};

export async function listFonts(app: AppWindow) {
  // Asks once a list has come no more; an empty answer is asked for again at the next call.
  if (app.get(textStyles).installed.length) return;
  const families = await app.platform.fonts.list();
  app.set(textStyles, { installed: families.map(({ family }) => family) });
}
