// A page or the core and its worker call functions of each other.

// biome-ignore lint/suspicious/noExplicitAny: any function can be called
export type Functions<Kind> = Record<keyof Kind, (...values: any[]) => Promise<unknown>>;

/** `id` counts the questions of one side. */
export type Question<Asked extends Functions<Asked>> = {
  [Name in keyof Asked]: { type: 'ask'; id: number; name: Name; values: Parameters<Asked[Name]> };
}[keyof Asked];

export type Reply = { type: 'reply'; id: number; value?: unknown; error?: Error };

export function createCaller<Asked extends Functions<Asked>>(send: (question: Question<Asked>) => void) {
  const waiting = new Map<number, (reply: Reply) => void>();
  let lastId = 0;
  function takeReply(reply: Reply) {
    waiting.get(reply.id)?.(reply);
    waiting.delete(reply.id);
  }
  return {
    call: <Name extends keyof Asked>(name: Name, ...values: Parameters<Asked[Name]>) =>
      new Promise<unknown>((resolve, reject) => {
        const id = ++lastId;
        waiting.set(id, ({ value, error }) => (error ? reject(error) : resolve(value)));
        send({ type: 'ask', id, name, values });
      }) as ReturnType<Asked[Name]>,
    takeReply,
    /** To be called once nobody will answer any more. */
    giveUp(error: Error) {
      for (const id of [...waiting.keys()]) takeReply({ type: 'reply', id, error });
    },
  };
}

/** Answers the questions of the other side. What `transfer` finds in an answer goes over without being copied. */
export const createAnswerer =
  <Asked extends Functions<Asked>>(functions: Asked, reply: (reply: Reply, transfer: ArrayBuffer[]) => void) =>
  async ({ id, name, values }: Question<Asked>) => {
    try {
      const value = await functions[name](...values);
      reply({ type: 'reply', id, value }, value instanceof Uint8Array ? [value.buffer as ArrayBuffer] : []);
    } catch (error) {
      reply({ type: 'reply', id, error: error instanceof Error ? error : new Error(String(error)) }, []);
    }
  };
