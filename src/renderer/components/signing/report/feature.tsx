/*
 * Ties the checking of signatures into the window: its commands, the dialog, the side panel and
 * the check after an opening. The views and the checking code are imported when first needed, so a
 * start of the window does not load them. Clearing signature fields is done here directly, as a
 * change of the document.
 */
import { lazy } from 'react';
import { changePages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import { signatureReports } from '../../../state/signing/signatureReports';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { watch } from '../../../window/slices';
import { lastOpening } from '../../files/opening/openDocuments';
import { signedFiles } from '../../files/saving/endingSignatures';
import { askConfirm } from '../../kit/dialogs/prompts';

/**
 * Both lazy components go through this one import, and the module behind it is loaded once.
 */
const views = () => import('./SignatureViews');
const SignaturesPanel = lazy(async () => ({ default: (await views()).SignaturesPanel }));
const SignaturesDialog = lazy(async () => ({ default: (await views()).SignaturesDialog }));

/**
 * Removes signature fields in two ways: those not yet in a file leave their pages now, the others
 * are marked by a flag in `extras` and go at the save.
 */
async function clearSignatureFields(app: AppWindow) {
  const isSure = await askConfirm({
    title: t('Effacer les champs de signature'),
    message: t(
      'Effacer tous les champs de signature du document, vides ou signés ?\n\nLes signatures déjà apposées seront retirées du document enregistré. Les champs disparaissent à l’enregistrement (Ctrl+Z pour annuler).',
    ),
    confirm: t('Effacer'),
  });
  if (!isSure) return;
  // Pages and flag are changed in one update, so that neither is seen without the other.
  app.doc.updateBoth(({ pages, extras }) => ({
    // New ones, which are in no file yet, go at once.
    pages: changePages(pages, ({ fields }) => {
      // A field with an `origin` stays listed even if it is for a signature; the flag takes care
      // of it.
      const staying = fields.filter(({ kind, origin }) => kind !== 'signature' || origin);
      // A page that loses nothing yields `false` in place of a new list. With three fields, one of
      // them a new signature field, it gets the two others.
      return staying.length < fields.length && { fields: staying };
    }),
    extras: { ...extras, clearSignatureFields: true },
  }));
  setStatus(app, t('Champs de signature effacés : ils seront retirés du document à l’enregistrement.'));
}

export const signatureReportsFeature: Feature = {
  commands: {
    verifySignatures: async app => (await import('./checkSignatures')).verifySignatures(app),
    clearSignatureFields,
  },
  dialogs: { signatureReports: () => useSlice(signatureReports, ({ dialog }) => !!dialog) && <SignaturesDialog /> },
  panels: { signatures: SignaturesPanel },
  // Runs whenever the edition of the last opening changes. With several signed files, the first
  // one is checked. The empty `catch` keeps a failed background check silent.
  start: app =>
    watch(
      app,
      lastOpening,
      ({ edition }) => edition,
      () => {
        const [signed] = signedFiles(app);
        // Most documents have no signature, and load nothing for it.
        if (signed) void import('./checkAtOpening').then(module => module.checkAtOpening(app, signed)).catch(() => {});
      },
    ),
};
