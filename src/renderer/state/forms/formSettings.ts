import { HIGHLIGHT_KINDS, type HighlightKind } from '../../../core/forms/highlightKinds';
import { isHexColor } from '../../../core/geometry/color';
import { oneOf, parseJson, readFields } from '../../../shared/json';
import { defineSlice, storedSlice } from '../../window/slices';
import { pageSetting } from '../storage/pageSetting';

export interface FormSettings {
  highlightKind: HighlightKind;
  highlightColor: 'bleu' | 'jaune' | 'vert' | 'gris' | 'perso';
  /** For "perso". */
  customColor: string;
  requiredColor: string;
  /** Sums follow each answer. */
  autoCalculate: boolean;
  focusRect: boolean;
  /** At the opening of a document that can be filled in. */
  announce: boolean;
  highlightOnOpen: boolean;
  panelAfterDetect: boolean;
  detectTooltips: boolean;
  detectLabelsAround: boolean;
}

export const DEFAULT_FORM_SETTINGS: Readonly<FormSettings> = {
  highlightKind: 'all',
  highlightColor: 'bleu',
  customColor: '#ffd28c',
  requiredColor: '#c42b1c',
  autoCalculate: true,
  focusRect: true,
  announce: true,
  highlightOnOpen: true,
  panelAfterDetect: true,
  detectTooltips: false,
  detectLabelsAround: false,
};

const parseFormSettings = (stored?: string): FormSettings =>
  readFields(parseJson(stored), DEFAULT_FORM_SETTINGS, {
    highlightKind: oneOf(Object.keys(HIGHLIGHT_KINDS)),
    highlightColor: oneOf(['jaune', 'vert', 'gris', 'perso']),
    customColor: isHexColor,
    requiredColor: isHexColor,
  });

const setting = pageSetting('ostrel.formulaires', parseFormSettings);
export const { get: loadFormSettings, useValue: useFormSettings, onChange: onFormSettingsChange } = setting;

export const saveFormSettings = (patch: Partial<FormSettings>) => setting.set({ ...setting.get(), ...patch });

/** What this window colours. Others go on with their own choice. */
export const fieldHighlight = storedSlice(
  () => {
    const { highlightOnOpen, highlightKind } = loadFormSettings();
    return { on: highlightOnOpen, kind: highlightKind };
  },
  (_, { kind }) => kind && saveFormSettings({ highlightKind: kind }),
);

export const autoFillDialog = defineSlice({ open: false });
