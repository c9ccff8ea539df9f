import { useEffect, useEffectEvent } from 'react';
import type { FileReference } from '../../platform/batch';

const EVERY_MS = 4000;

/** Hands over what lies in the folder now and then. Who asks for it himself hears why it can't be read. */
export function useFolderChanges(
  folder: string,
  list: (folder: string) => Promise<readonly FileReference[]>,
  onListed: (files: readonly FileReference[]) => void,
) {
  const look = useEffectEvent(async () => list(folder));
  const take = useEffectEvent(onListed);
  useEffect(() => {
    if (!folder) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    const wait = () => {
      timer = setTimeout(async () => {
        const files = await look().catch(() => undefined);
        if (isOver) return;
        if (files) take(files);
        wait();
      }, EVERY_MS);
    };
    wait();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [folder]);
}
