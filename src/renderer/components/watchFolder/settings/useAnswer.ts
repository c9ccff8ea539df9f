import { useEffect, useEffectEvent, useState } from 'react';

/** What is asked anew for each key. The former answer goes at once, and a late one is dropped. */
export function useAnswer<Answer>(ask: () => Promise<Answer>, key: string, none: Answer): Answer {
  const [answer, setAnswer] = useState({ key, value: none });
  const question = useEffectEvent(ask);
  useEffect(() => {
    let isOver = false;
    question().then(
      value => isOver || setAnswer({ key, value }),
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [key]);
  return answer.key === key ? answer.value : none;
}
