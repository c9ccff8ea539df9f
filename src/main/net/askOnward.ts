import { askServer, nextPlace, type ServerQuestion } from './askServer';

const MOST_MOVES = 5;

/** Asks where the address leads in the end. The limit is for all of it. */
export async function askOnward(address: string, { limitMs, ...question }: ServerQuestion & { limitMs: number }) {
  const end = Date.now() + limitMs;
  let from = new URL(address);
  for (let moves = 0; ; moves++) {
    const answer = await askServer(from.href, { ...question, limitMs: Math.max(end - Date.now(), 1) });
    const to = nextPlace(answer, from);
    if (!to || moves === MOST_MOVES) return answer;
    from = to;
  }
}
