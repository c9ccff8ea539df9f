import { useEffect, useState } from 'react';
import type { Printer } from '../../../bridge/printing';
import { documentState } from '../../state/document/document';
import { askPrinters, loadPrinterPrefs, printerList, proposedPrinter } from '../../state/printing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { type DirectPrintChoices, loadDirectChoices, saveDirectChoices } from './directChoices';
import type { DirectPrint } from './printChoice';

/** The print dialog's choices for the workstation's printers. */
export function useDirectPrint() {
  const app = useAppWindow();
  const printers = useSlice(printerList, ({ printers }) => printers);
  const pickTray = useSlice(documentState, ({ extras }) => extras.info.pickTray === true);
  const [choices, setChoices] = useState(() => loadDirectChoices(app));
  const [prefs] = useState(() => {
    const { proposal, last } = loadPrinterPrefs();
    return { proposal, last: last || choices.printer };
  });
  /** By its name, in this dialog. */
  const [chosen, choose] = useState('');
  useEffect(() => void askPrinters(app), [app]);

  function inForce(printers: readonly Printer[]) {
    const named = (name: string | undefined) => printers.find(printer => printer.name === name);
    return named(chosen) ?? named(proposedPrinter(printers, prefs));
  }

  function change(change: Partial<DirectPrintChoices>) {
    const changed = { ...choices, ...change };
    setChoices(changed);
    saveDirectChoices(app, changed);
    if (change.printer) choose(change.printer);
  }

  /** For a print without the system's dialog. Who prints at once may come before the printers are known. */
  async function direct(): Promise<DirectPrint | undefined> {
    const { on, byTray, copies, duplex, trays } = choices;
    const printer = on && inForce(await askPrinters(app));
    if (!printer) return undefined;
    return { printer: printer.name, copies, duplex, trays: ((byTray || pickTray) && trays[printer.name]) || {} };
  }

  const printer = inForce(printers);
  return {
    printers,
    printer,
    pickTray,
    choices,
    change,
    isDirect: choices.on && !!printer,
    direct,
    /** The printer used last, where the system's dialog comes up with that one. */
    proposed: prefs.proposal === 'last' ? printers.find(({ name }) => name === prefs.last)?.name : undefined,
  };
}
