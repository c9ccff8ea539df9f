import type { Platform } from '../../platform/platform';
import { sessionChoice, setSessionChoice } from '../../state/storage/sessionChoices';
import { updater } from '../../state/updates';

const HOUR = 3_600_000;
const EVERY = 4 * HOUR;
/** In ms. Who types would answer the offer with a key that was meant for the document. */
const PAUSE = 1500;

/** Looks for new versions as long as the page is there. Of all tabs, one does, whichever that is then. */
export function watchUpdates({ tabs, updates }: Platform) {
  let lookedAt = 0;

  async function look() {
    lookedAt = Date.now();
    if (!updates || !(await tabs.isPrimary())) return;
    const check = await updates.check();
    const { latest, upToDate } = check;
    const offered = `mise à jour ${latest}`;
    // Each version is offered once, in whatever tab.
    if (upToDate !== false || !latest || sessionChoice(offered)) return;
    setSessionChoice(offered);
    await pauseInTyping();
    updater.offer(check);
  }
  // The next look may go better.
  const lookQuietly = () => void look().catch(() => {});
  const lookAgain = () => {
    if (document.visibilityState === 'visible' && Date.now() - lookedAt > HOUR) lookQuietly();
  };

  lookQuietly();
  setInterval(lookQuietly, EVERY);
  addEventListener('focus', lookAgain);
  document.addEventListener('visibilitychange', lookAgain);
}

const pauseInTyping = () =>
  new Promise<void>(resolve => {
    const end = () => {
      removeEventListener('keydown', wait, true);
      resolve();
    };
    let timer = setTimeout(end, PAUSE);
    function wait() {
      clearTimeout(timer);
      timer = setTimeout(end, PAUSE);
    }
    addEventListener('keydown', wait, true);
  });
