import { type Duplex, MOST_COPIES } from '../../../bridge/printing';
import { between, isRecord, oneOf, readFields } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../../state/storage';

/** What the user chooses for prints without the system's dialog, kept from one to the next. */
export interface DirectPrintChoices {
  on: boolean;
  /** The one chosen last. */
  printer: string;
  copies: number;
  duplex: Duplex;
  /** Sheets of another size come from another tray. */
  byTray: boolean;
  /** For each printer the names of its trays by `paperKey`; an empty name leaves it to the printer. */
  trays: Readonly<Record<string, Readonly<Record<string, string>>>>;
}

const KEY = 'ostrel.impressionDirecte';
const DEFAULTS: DirectPrintChoices = { on: false, printer: '', copies: 1, duplex: 'none', byTray: false, trays: {} };

const isCopies = between(1, MOST_COPIES);

export const loadDirectChoices = () =>
  readFields(readStoredJson(KEY), DEFAULTS, {
    copies: copies => isCopies(copies) && Number.isInteger(copies),
    duplex: oneOf(['none', 'long', 'short']),
    trays: trays => isRecord(trays) && Object.values(trays).every(isTrayList),
  });

const isTrayList = (trays: unknown) => isRecord(trays) && Object.values(trays).every(tray => typeof tray === 'string');

export const saveDirectChoices = (choices: DirectPrintChoices) => writeStoredJson(KEY, choices);
