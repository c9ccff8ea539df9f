import { useEffect, useState } from 'react';

/** What a service answers, asked once. It counts as empty until then, and when the service fails. */
export function useAnswer<Item>(ask: () => Promise<readonly Item[]>): readonly Item[] | undefined {
  const [first] = useState(() => ask);
  const [answer, setAnswer] = useState<readonly Item[]>();
  useEffect(() => {
    let isLate = false;
    first()
      .catch(() => [])
      .then(items => isLate || setAnswer(items));
    return () => {
      isLate = true;
    };
  }, [first]);
  return answer;
}
