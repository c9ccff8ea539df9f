import { type ComponentType, useEffect, useState } from 'react';
import { allOff } from '../../../shared/signal';
import { documentState } from '../../state/document/document';
import { documentPrint, printUi } from '../../state/printing';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { watch } from '../../window/slices';
import { consume } from '../kit/keys/focus';
import { openPrint, printZone } from './openPrint';
import type { PrintDialogProps } from './PrintDialog';

function PrintHost() {
  const isOpen = useSlice(printUi, ui => ui.open);
  const edition = useSlice(documentState, ({ edition }) => edition);
  // Another document is another print.
  return isOpen && <OpenPrint key={edition} />;
}

let Loaded: ComponentType<PrintDialogProps> | undefined;

async function load() {
  Loaded = (await import('./PrintDialog')).default;
}

/**
 * Many people print with Ctrl+P and Enter, faster than the dialog loads: it gets the keys pressed meanwhile. `lazy`
 * would also show it a third of a second later than it is there.
 */
function OpenPrint() {
  const app = useAppWindow();
  const [Dialog, setDialog] = useState(() => Loaded);
  const [isAnswered, setAnswered] = useState(false);

  useEffect(() => {
    if (Dialog) return;
    const takeKey = (press: KeyboardEvent) => {
      consume(press);
      if (press.key === 'Enter' && !press.repeat) setAnswered(true);
      if (press.key === 'Escape') app.set(printUi, { open: false });
    };
    addEventListener('keydown', takeKey, true);
    void load().then(() => setDialog(() => Loaded));
    return () => removeEventListener('keydown', takeKey, true);
  }, [app, Dialog]);

  return Dialog && <Dialog isAnswered={isAnswered} />;
}

export const printingFeature: Feature = {
  commands: { print: openPrint },
  dialogs: { print: PrintHost },
  areaActions: { print: (app, area) => () => printZone(app, area) },
  start(app) {
    // Ctrl goes down a moment before P.
    const loadAhead = ({ key }: KeyboardEvent) => key === 'Control' && void load();
    addEventListener('keydown', loadAhead);
    return allOff(
      () => removeEventListener('keydown', loadAhead),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => app.set(documentPrint, documentPrint.load()),
      ),
    );
  },
};
