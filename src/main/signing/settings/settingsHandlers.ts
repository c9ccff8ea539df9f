import type { signingMembers } from '../../../bridge/signing';
import { entriesOf, readIdentity, settingsIn } from '../../../core/protectionSettings/format';
import type { PageHandlers } from '../../shell/serve';
import type { Dialogs } from '../../shell/shell';
import { tryCertificate } from '../certificates/certificate';
import { mayTrust } from '../mayTrust';
import type { CallOperation } from '../thread/startSigningThread';
import type { trustStore } from '../trustStore';
import { settingsServer } from './settingsServer';

interface Needs {
  profile: string;
  dialogs: Pick<Dialogs, 'message'>;
  trust: ReturnType<typeof trustStore>;
  call: CallOperation;
}

type Members = Pick<
  typeof signingMembers,
  'signSettings' | 'readSettings' | 'trustSettings' | 'allowSettingsFrom' | 'fetchSettings'
>;

export function settingsHandlers({ profile, dialogs, trust, call }: Needs): PageHandlers<Members> {
  const server = settingsServer(profile, dialogs);
  return {
    signSettings: ({ view }, json, source) => call('signSettings', json, source, view.window?.handle() ?? undefined),
    readSettings: (_caller, file) => call('readSettings', file, trust.certificates()),

    /** An administrator's file works while nobody is there. No page can bring one of its own that does. */
    async trustSettings({ view }, file) {
      const isFromServer = server.hasSent(file);
      const { json, signature } = await call('readSettings', file, trust.certificates());
      if (signature && !signature.valid) return 0;
      const isVouchedFor = isFromServer && signature?.approved;
      const identities = (entriesOf(settingsIn(json).approved, readIdentity) ?? []).flatMap(({ der, root }) => {
        const certificate = tryCertificate(Buffer.from(der, 'base64'));
        return certificate ? [{ der: certificate.der, root }] : [];
      });
      let added = 0;
      for (const root of [false, true]) {
        const files = identities.filter(identity => identity.root === root).map(({ der }) => der);
        const found = trust.newIn(files, root);
        if (found.length && (isVouchedFor || (await mayTrust(dialogs, view.window, found, root))))
          added += trust.add(files, root);
      }
      return added;
    },
    allowSettingsFrom: ({ view }, address) => server.allow(address, view.window),
    fetchSettings: ({ view }, address) => server.fetch(address, view.window),
  };
}
