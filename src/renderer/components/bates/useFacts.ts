import { useEffect, useEffectEvent, useState } from 'react';
import { readFacts } from '../../pdf/bates/readFacts';
import type { BatesFile } from '../../state/bates/batesJob';
import { useAppWindow } from '../../window/hooks';

/** Has the files of the list read, those before the shown one first: its numbers follow theirs. Counts how often that one has changed on the disk. */
export function useFacts(files: readonly BatesFile[], index: number) {
  const app = useAppWindow();
  const [reading, setReading] = useState<ReturnType<typeof readFacts>>();
  const [changes, setChanges] = useState(0);
  useEffect(() => {
    const begun = readFacts(app);
    setReading(begun);
    return begun.end;
  }, [app]);

  const want = useEffectEvent((reading: ReturnType<typeof readFacts>) =>
    // Whoever shows a file reads it anyway.
    reading.want([...files.slice(0, index), ...files.slice(index + 1)], files),
  );
  const order = JSON.stringify(files.map(({ location }) => location));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list may be another object at each display
  useEffect(() => reading && want(reading), [reading, order, index]);

  const lookAgain = useEffectEvent(async () => {
    const changed = await reading?.lookAgain();
    if (changed?.has(files[index]?.location ?? '')) setChanges(changes => changes + 1);
  });
  useEffect(() => {
    // To change a file, the user leaves this window.
    const look = () => void lookAgain();
    addEventListener('focus', look);
    return () => removeEventListener('focus', look);
  }, []);
  return changes;
}
