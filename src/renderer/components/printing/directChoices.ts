import type { Duplex } from '../../../bridge/printing';
import { isRecord, oneOf, readFields } from '../../../shared/json';
import { documentPrint } from '../../state/printing';
import { readStoredJson, writeStoredJson } from '../../state/storage/storage';
import type { AppWindow } from '../../window/appWindow';

/** What the user chooses for prints without the system's dialog, kept from one to the next. */
export interface DirectPrintChoices {
  on: boolean;
  /** The one chosen last. */
  printer: string;
  /** Copies are meant for the document that is open: ten of a letter are not ten of the next one. */
  copies: number;
  duplex: Duplex;
  /** Sheets of another size come from another tray. */
  byTray: boolean;
  /** For each printer the names of its trays by `paperKey`; an empty name leaves it to the printer. */
  trays: Readonly<Record<string, Readonly<Record<string, string>>>>;
}

const KEY = 'ostrel.impressionDirecte';
const DEFAULTS: Omit<DirectPrintChoices, 'copies'> = {
  on: false,
  printer: '',
  duplex: 'none',
  byTray: false,
  trays: {},
};

export const loadDirectChoices = (app: AppWindow): DirectPrintChoices => ({
  ...readFields(readStoredJson(KEY), DEFAULTS, {
    duplex: oneOf(['none', 'long', 'short']),
    trays: trays => isRecord(trays) && Object.values(trays).every(isTrayList),
  }),
  copies: app.get(documentPrint).copies,
});

const isTrayList = (trays: unknown) => isRecord(trays) && Object.values(trays).every(tray => typeof tray === 'string');

export function saveDirectChoices(app: AppWindow, { copies, ...choices }: DirectPrintChoices) {
  app.set(documentPrint, { copies });
  writeStoredJson(KEY, choices);
}
