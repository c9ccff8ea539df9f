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

  /** Answers whether there was room for it. A failure stays until the user has seen it, whatever succeeds meanwhile. */
  function say(sentence: string, set: typeof setStatus) {
    const { message, stays } = app.get(status);
    if (message && (message !== last || (stays && set === setStatus))) return false;
    last = sentence;
    set(app, sentence);
    return true;
  }

  /** The first sentence is said at once, and those that follow soon are counted. */
  function nowAndThen(set: typeof setStatus, several: (count: number) => string) {
    let latest = '';
    /** How many sentences wait; undefined when nothing has been said for a while. */
    let count: number | undefined;
    function goOn() {
      if (count === 0 || trouble) count = undefined;
      if (!count) return;
      if (say(count > 1 ? several(count) : latest, set)) count = 0;
      setTimeout(goOn, EVERY_MS);
    }
    return (sentence: string) => {
      if (trouble) return;
      latest = sentence;
      const isQuiet = count === undefined;
      count = (count ?? 0) + 1;
      if (isQuiet) goOn();
    };
  }

  const barred = nowAndThen(setNotice, n =>
    t('Dossier surveillé : {n} fichiers attendent, car un autre programme empêche de les lire.', { n }),
  );

  return {
    converted: nowAndThen(setStatus, n => t('Dossier surveillé : {n} fichiers convertis.', { n })),
    failed: nowAndThen(setNotice, n =>
      t('Dossier surveillé : {n} fichiers non convertis. Le journal dit pourquoi.', { n }),
    ),
    /** Says that a file will be converted once it can be read. */
    barred: (name: string) =>
      barred(t('Dossier surveillé : « {name} » attend, car un autre programme empêche de le lire.', { name })),
    /** Of the folder itself: each is told once, until the folder can be read again. */
    trouble(reason: string) {
      const sentence = reason && t('Dossier surveillé : {cleanError}', { cleanError: reason });
      if (sentence === trouble || (sentence && !say(sentence, setNotice))) return;
      if (!sentence && app.get(status).message === trouble) setStatus(app, '');
      trouble = sentence;
    },
  };
}
export type Telling = ReturnType<typeof createTelling>;
