import { lazy, useCallback } from 'react';
import type { RecoveryEntry } from '../../../bridge/recovery';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { asksOnOpening } from '../../state/files/openingQuestions';
import { recoveryUi } from '../../state/files/recovery';
import { busy, setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { derive, until } from '../../window/slices';
import { copiesToOffer, interruptedBesides } from '../files/opening/interrupted';
import { notOpenedFor } from '../files/opening/notOpened';
import { isAtRest, openDocuments, tellNotOpened } from '../files/opening/openDocuments';
import { followChanges } from '../files/saving/autoSave';

const RecoveryDialog = lazy(() => import('./RecoveryDialog'));

export const openRecovered = (app: AppWindow, entries: readonly RecoveryEntry[]) =>
  app.run(t('récupération'), async () => {
    app.set(recoveryUi, { open: false });
    const documents = [];
    for (const recovery of entries) {
      const { name, location, version, key } = recovery;
      // A copy that can't be read keeps no other from opening.
      const bytes = await app.platform.recovery
        ?.read(key)
        .catch(error => tellNotOpened(app, notOpenedFor(describeLoadError(error), name, error)));
      if (bytes) documents.push([{ name, location, version, bytes, recovery }]);
    }
    await openDocuments(app, [...documents, ...(await interruptedBesides(app, entries))]);
  });

async function leaveForLater(app: AppWindow) {
  app.set(recoveryUi, { open: false });
  const documents = await interruptedBesides(app, []);
  if (documents.length) await openDocuments(app, documents);
}

function RecoveryHost() {
  const app = useAppWindow();
  const { recovery } = app.platform;
  const { open, isOffer } = useSlice(recoveryUi);
  const list = useCallback(
    async () => (isOffer ? copiesToOffer(app) : (app.platform.recovery?.list() ?? [])),
    [app, isOffer],
  );
  if (!open || !recovery) return null;
  return (
    <RecoveryDialog
      list={list}
      onOpen={entries => openRecovered(app, entries)}
      onDiscard={({ key }) => recovery.discard(key)}
      onClose={() => leaveForLater(app).catch(error => tellNotOpened(app, error))}
    />
  );
}

async function offerCopies(app: AppWindow) {
  if (!(await copiesToOffer(app)).length) return;
  void comeForward(app);
  // What opening a document has asked is answered first.
  await until(app, asksOnOpening, asks => !asks);
  app.set(recoveryUi, { open: true, isOffer: true });
}

/** Other files that came with the start would cover the questions. */
async function comeForward({ platform: { tabs } }: AppWindow) {
  const own = (await tabs.list()).tabs.find(({ active }) => active);
  if (own) tabs.activate(own.id);
}

const isAnswered = derive(
  ({ get }) => [get(recoveryUi).open, get(busy), get(isAtRest)],
  (isOpen, isBusy, isSettled) => !isOpen && !isBusy && isSettled,
);

/** The core asks for a report only when nothing of the user's is waiting any more. */
async function tellOnceAnswered(app: AppWindow) {
  await until(app, isAnswered, answered => answered);
  app.platform.copiesOffered();
}

export const recoveryFeature: Feature = {
  commands: { recover: app => app.set(recoveryUi, { open: true, isOffer: false }) },
  dialogs: { recovery: RecoveryHost },
  start(app) {
    if (app.platform.stability.safeMode)
      setStatus(
        app,
        t(
          'Démarrage sans échec : affichage par défaut et accélération matérielle coupée, pour ce lancement seulement.',
        ),
      );
    // The command offers them too.
    const offered = offerCopies(app).catch(() => {});
    void offered.then(() => tellOnceAnswered(app));
    return followChanges(app);
  },
};
