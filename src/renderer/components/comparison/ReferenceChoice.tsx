/*
 * Lets the user choose what the open document is compared with: another file, or its own last
 * saved version. Both ways find a reference asynchronously and put it into the comparison state,
 * from which the name shown here is read.
 */
import { t } from '../../i18n';
import { comparison } from '../../state/comparison/comparison';
import { documentState } from '../../state/document/document';
import { busy } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { pickCompareReference } from './pickCompareReference';
import { savedVersion } from './savedVersion';

export function ReferenceChoice() {
  const app = useAppWindow();
  const reference = useSlice(comparison, state => state.reference);
  // Comparing with the saved version makes sense only if there are unsaved changes and the file
  // has a place it can be read from.
  const hasSaved = useSlice(documentState, ({ dirty, file }) => dirty && !!file?.location);
  const isFree = !useSlice(busy);

  // Takes the way to find the reference as a function, so that both buttons end in the same step.
  async function choose(find: (app: AppWindow) => Promise<typeof reference>) {
    const found = await find(app);
    // If nothing was found, the former reference and its outcome stay. A new one also lifts an
    // earlier stop.
    if (found) app.set(comparison, { reference: found, stopped: false });
  }
  return (
    <>
      <Button icon="searchablePdf" {...pressable(isFree, () => choose(pickCompareReference))}>
        {reference ? t('Changer de document…') : t('Choisir le document à comparer (PDF ou Word)…')}
      </Button>
      {hasSaved && (
        <Button
          title={t('Montre ce que vous avez changé depuis le dernier enregistrement.')}
          {...pressable(isFree, () => choose(savedVersion))}
        >
          {t('Comparer avec la version enregistrée')}
        </Button>
      )}
      {reference && (
        <p className="compare-reference" title={reference.name}>
          {t('Référence :')} <b>{reference.name}</b>
        </p>
      )}
    </>
  );
}
