import { useEffect, useState } from 'react';

/** What is stored for the speller, as any tab changes it. */
export function useSpellStore<Stored>(read: () => Stored) {
  const [stored, setStored] = useState(read);
  useEffect(() => {
    const follow = () => setStored(read);
    addEventListener('ostrel-spell-settings', follow);
    return () => removeEventListener('ostrel-spell-settings', follow);
  }, [read]);
  return stored;
}
