export type Progress = (received: number, total: number) => void;

type Obtain<Result> = (signal: AbortSignal, onProgress: Progress) => Promise<Result>;

/** One download at a time: whoever asks for it meanwhile joins it, and hears how far it is. */
export function createSharedDownload<Result>() {
  let running: { result: Promise<Result>; cancelling: AbortController; listeners: Set<Progress> } | undefined;

  function begin(obtain: Obtain<Result>) {
    const cancelling = new AbortController();
    const listeners = new Set<Progress>();
    const tell: Progress = (received, total) => {
      for (const listener of listeners) listener(received, total);
    };
    const result = obtain(cancelling.signal, tell).finally(() => {
      running = undefined;
    });
    return { result, cancelling, listeners };
  }

  return {
    isRunning: () => !!running,
    async join(onProgress: Progress, obtain: Obtain<Result>) {
      running ??= begin(obtain);
      const { listeners, result } = running;
      listeners.add(onProgress);
      try {
        return await result;
      } finally {
        listeners.delete(onProgress);
      }
    },
    cancel: (reason: Error) => running?.cancelling.abort(reason),
  };
}
