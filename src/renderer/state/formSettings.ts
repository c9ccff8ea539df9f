import type { HighlightKind } from '../../core/forms/highlightKinds';
import { readStoredJson, writeStoredJson } from './storage';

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

const DEFAULTS: FormSettings = {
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

const KEY = 'ostrel.formulaires';

export const loadFormSettings = (): FormSettings => ({
  ...DEFAULTS,
  ...(readStoredJson(KEY) as Partial<FormSettings>),
});

export const saveFormSettings = (patch: Partial<FormSettings>) =>
  writeStoredJson(KEY, { ...loadFormSettings(), ...patch });
