import { readFile } from 'node:fs/promises';
import type { JournalText, journalMembers } from '../../bridge/journal';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import { recordActivity } from './activity';
import { logError } from './errorLog';
import { formerLogs, journalFolder, journalOf, note } from './journal';
import { endOf } from './journalLine';
import { createLimiter } from './limiter';

const SHOWN_AT_MOST = 200_000;

/** What pages note and read. They can send anything, and as much as they like. */
export function createJournalHandlers(): PageHandlers<typeof journalMembers> {
  const mayLogError = createLimiter(30, 60_000);
  const mayNote = createLimiter(60, 60_000);

  return {
    logError({ view }, entry) {
      const { source, message, detail } = fieldsOf(entry);
      if (typeof message !== 'string' || !mayLogError(view.id)) return;
      logError({
        source: typeof source === 'string' ? source.slice(0, 80) : t('interface'),
        message,
        detail: typeof detail === 'string' ? detail : undefined,
      });
    },
    logEvent({ view }, event) {
      const { level, category, message } = fieldsOf(event);
      if (typeof message !== 'string' || !mayNote(view.id)) return;
      const area = typeof category === 'string' && category ? category.slice(0, 40) : 'interface';
      note(level === 'AVERT' ? 'AVERT' : 'INFO', area, message.slice(0, 600));
    },
    noteActivity({ view }, kind, text) {
      if (kind !== 'start' && kind !== 'step' && kind !== 'end') return;
      recordActivity(view.id, kind, text.replace(/\p{Cc}/gu, ' '));
    },
    errorLogRead: readJournal,
  };
}

async function readJournal(): Promise<JournalText> {
  const former = await Promise.all(formerLogs().map(path => readFile(path, 'utf8').catch(() => '')));
  const journal = journalOf();
  const text = endOf(former.join('') + journal.tail(SHOWN_AT_MOST), SHOWN_AT_MOST);
  return { path: journal.file, folder: journalFolder(), text, size: journal.size() };
}

const fieldsOf = (value: unknown) => (value ?? {}) as Readonly<Record<string, unknown>>;
