import { type CustomStyle, parseCustomStyles } from '../../../core/advancedEditor/textRules/customStyles';
import { between, isRecord, readFields } from '../../../shared/json';
import { storedSlice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';

/** The settings of the advanced editor, kept on the workstation. */
export interface AdvancedPrefs {
  /** A capital at the beginning of each sentence that is typed. */
  autoCap: boolean;
  rulers: boolean;
  grid: boolean;
  /** From line to line of the grid, in millimetres. */
  gridMm: number;
  /** The lines on which the page's letters stand. */
  baselines: boolean;
  /** Added objects keep to the grid. */
  snap: boolean;
  /** What is inserted pushes the text below it down. */
  pushText: boolean;
  /** The French names of groups of the first tab. */
  hidden: readonly string[];
  styles: readonly CustomStyle[];
}

const DEFAULT_ADVANCED_PREFS: Readonly<AdvancedPrefs> = {
  autoCap: false,
  rulers: false,
  grid: false,
  gridMm: 5,
  baselines: false,
  snap: false,
  pushText: false,
  hidden: [],
  styles: [],
};

const KEY = 'ostrel.editionAvancee.reglages';

export function loadAdvancedPrefs(): AdvancedPrefs {
  const stored = readStoredJson(KEY);
  const { hidden, styles } = isRecord(stored) ? stored : {};
  const { hidden: _hidden, styles: _styles, ...plain } = DEFAULT_ADVANCED_PREFS;
  return {
    ...readFields(stored, plain, { gridMm: between(1, 50) }),
    hidden: Array.isArray(hidden) ? hidden.filter(name => typeof name === 'string') : [],
    styles: parseCustomStyles(styles),
  };
}

/** Other tabs may have changed the rest. */
export const advancedPrefs = storedSlice(loadAdvancedPrefs, (_, change) =>
  writeStoredJson(KEY, { ...loadAdvancedPrefs(), ...change }),
);

/** In points. */
export const gridStep = ({ gridMm }: Pick<AdvancedPrefs, 'gridMm'>) => (gridMm * 72) / 25.4;
