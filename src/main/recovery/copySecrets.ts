import type { recoveryMembers } from '../../bridge/recovery';
import { isRecord, parseJson } from '../../shared/json';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { ProtectedStorage } from '../system/protectedStorage';

/** Marks them: no page gets another secret of the user's here. */
const KIND = 'recoveryCopy';

/** What opens copies of documents that are encrypted for others alone. The protected form stands in their descriptions. */
export const copySecrets = (
  storage: ProtectedStorage,
): PageHandlers<Pick<typeof recoveryMembers, 'recoveryLock' | 'recoveryUnlock'>> => ({
  recoveryLock: (_caller, secret) => storage.protect(JSON.stringify({ [KIND]: secret })),
  async recoveryUnlock(_caller, form) {
    const kept = parseJson(await storage.read(form).catch(() => undefined));
    if (isRecord(kept) && typeof kept[KIND] === 'string') return kept[KIND];
    throw new Error(t('Cette copie de récupération n’est plus disponible.'));
  },
});
