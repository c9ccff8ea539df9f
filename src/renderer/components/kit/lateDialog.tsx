import { type ComponentType, useEffect, useState } from 'react';
import { consume } from './focus';
import { type Typed, typeAgain } from './typeAgain';

interface Late<Props> {
  load(): Promise<{ default: ComponentType<Props> }>;
  Loaded?: ComponentType<Props>;
}

/**
 * For a dialog that the user opens, and that is loaded at its first use: it gets the keys that were pressed meanwhile.
 * `lazy` would lose them, and show it a third of a second later than it is there.
 */
export function lateDialog<Props extends object>(load: Late<Props>['load']) {
  const late: Late<Props> = { load };
  return (props: Props) => <LateDialog late={late} props={props} />;
}

function LateDialog<Props extends object>({ late, props }: { late: Late<Props>; props: Props }) {
  const [Dialog, setDialog] = useState(() => late.Loaded);
  const [typed] = useState<Typed[]>([]);

  useEffect(() => {
    // By now it has taken the focus.
    if (Dialog) return void typeAll(typed);
    const show = ({ default: Dialog }: Awaited<ReturnType<typeof late.load>>) => {
      late.Loaded = Dialog;
      setDialog(() => Dialog);
    };
    const fail = (error: unknown) =>
      setDialog(() => {
        throw error;
      });
    late.load().then(show, fail);
    return holdKeys(typed);
  }, [Dialog, late, typed]);

  return Dialog && <Dialog {...props} />;
}

/** Until the returned function is called, nothing else gets them. */
function holdKeys(typed: Typed[]) {
  const hold = (press: KeyboardEvent) => {
    const { key, ctrlKey, altKey, repeat } = press;
    consume(press);
    // With both, as with AltGr, one types signs.
    if (!repeat) typed.push([...key].length === 1 && ctrlKey === altKey ? key : press);
  };
  addEventListener('keydown', hold, true);
  return () => removeEventListener('keydown', hold, true);
}

async function typeAll(typed: Typed[]) {
  for (const next of typed.splice(0)) {
    typeAgain(next);
    // The dialog draws what has changed.
    await null;
  }
}
