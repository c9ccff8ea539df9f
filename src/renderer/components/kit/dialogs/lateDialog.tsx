import { type ComponentType, useEffect, useRef, useState } from 'react';
import { holdKeys } from '../keys/heldKeys';

interface Late<Props> {
  load(): Promise<{ default: ComponentType<Props> }>;
  Loaded?: ComponentType<Props>;
}

/**
 * For a dialog or panel that the user opens to type in, and that is loaded at its first use: it gets the keys that were pressed meanwhile.
 * `lazy` would lose them, and show it a third of a second later than it is there.
 */
export function lateDialog<Props extends object>(load: Late<Props>['load']) {
  const late: Late<Props> = { load };
  return (props: Props) => <LateDialog late={late} props={props} />;
}

function LateDialog<Props extends object>({ late, props }: { late: Late<Props>; props: Props }) {
  const [Dialog, setDialog] = useState(() => late.Loaded);
  const keys = useRef<ReturnType<typeof holdKeys>>(null);

  useEffect(() => {
    // By now it has taken the focus.
    if (Dialog) return void keys.current?.release();
    const show = ({ default: Dialog }: Awaited<ReturnType<typeof late.load>>) => {
      late.Loaded = Dialog;
      setDialog(() => Dialog);
    };
    const fail = (error: unknown) =>
      setDialog(() => {
        throw error;
      });
    late.load().then(show, fail);
    keys.current = holdKeys();
    return keys.current.stop;
  }, [Dialog, late]);

  return Dialog && <Dialog {...props} />;
}
