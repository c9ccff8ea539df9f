import { t } from '../../i18n';
import { setNotice, setStatus, status } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';

/** Between two sentences of the same kind. */
const EVERY_MS = 15_000;

/**
 * What the status bar says of the watched folder. Its user works on something else: he hears one sentence now and then,
 * which never takes the place of one about his own document.
 */
export function createTelling(app: AppWindow) {
  let last = '';
  /** While it lasts, nothing is said of single files. */
  let trouble = '';

  function say(sentence: string, set: typeof setStatus) {
    const { message } = app.get(status);
    if (message && message !== last) return;
    last = sentence;
    set(app, sentence);
  }

  /** The first sentence is said at once, and those that follow soon are counted. */
  function nowAndThen(set: typeof setStatus, several: (count: number) => string) {
    let waiting: string[] | undefined;
    return (sentence: string) => {
      if (trouble) return;
      if (waiting) return void waiting.push(sentence);
      say(sentence, set);
      waiting = [];
      const goOn = () => {
        const [first, ...others] = waiting ?? [];
        waiting = undefined;
        if (!first || trouble) return;
        say(others.length ? several(others.length + 1) : first, set);
        waiting = [];
        setTimeout(goOn, EVERY_MS);
      };
      setTimeout(goOn, EVERY_MS);
    };
  }

  return {
    converted: nowAndThen(setStatus, n => t('Dossier surveillé : {n} fichiers convertis.', { n })),
    failed: nowAndThen(setNotice, n =>
      t('Dossier surveillé : {n} fichiers non convertis. Le journal dit pourquoi.', { n }),
    ),
    /** Of the folder itself: each is told once, until the folder can be read again. */
    trouble(reason: string) {
      if (reason && reason !== trouble) say(t('Dossier surveillé : {cleanError}', { cleanError: reason }), setNotice);
      trouble = reason;
    },
  };
}
export type Telling = ReturnType<typeof createTelling>;
