/*
 * Connects the properties dialog to the document of the window. Info, page count, title and rights
 * come from the window's state, while facts and fonts are passed as functions that the dialog
 * calls when it needs them. Changes come back through `apply`, which compares them with the
 * current info before it touches the document.
 */
import type { DocumentInfo } from '../../../core/document/extras';
import { isForPeople } from '../../../core/pdf/encryption/isForPeople';
import { t } from '../../i18n';
import { documentState, documentTitle } from '../../state/document/document';
import { authorRights, deniedNotice } from '../../state/document/protection';
import { pageDialogs } from '../../state/pages/pageDialogs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { RightsList } from '../files/passwords/RightsDialog';
import { Heading } from '../kit/dialogs/Section';
import type { PageDialogProps } from '../kit/dialogs/whileOpen';
import { loadScreenFonts, readDocumentFacts } from './documentFacts';
import { PropertiesDialog } from './PropertiesDialog';

/** The dialog, with the document of the window. */
export default function OpenProperties({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { extras, pages } = useSlice(documentState);
  const { modificationDenied } = useSlice(authorRights);
  const { info } = extras;

  // The comparison is made on JSON text, where undefined members drop out: `displayTitle:
  // undefined` equals no `displayTitle` at all. The order of members counts, so the same values in
  // another order pass as a change.
  function apply(changed: DocumentInfo) {
    // A step that changes nothing would cost a signed document its signatures.
    if (JSON.stringify(changed) === JSON.stringify(info)) return;
    // Starts from the extras as they are at the time of the update and replaces `info` alone, so
    // the other extras are kept.
    app.doc.updateExtras(extras => ({ ...extras, info: changed }));
  }
  return (
    <PropertiesDialog
      firstTab={useSlice(pageDialogs).propertiesTab}
      value={info}
      fileName={useSlice(documentTitle)}
      pageCount={pages.length}
      refusal={modificationDenied ? deniedNotice(t('Modification du document')) : null}
      loadFacts={() => readDocumentFacts(app)}
      loadScreenFonts={(fonts, signal) => loadScreenFonts(app, fonts, signal)}
      protection={<Protection />}
      onApply={apply}
      onClose={onClose}
    />
  );
}

/**
 * Shows the rights in force if there are any, else those written in the encryption. The hint above
 * them follows the same order: rights held through a certificate, rights still in force, rights
 * lifted with the owner password, and finally the plain rights of the file.
 */
function Protection() {
  // A document can be put together from several sources; the first encrypted one speaks for all of
  // them, and without one there is no section.
  const source = useSlice(documentState, ({ sources }) => sources.find(({ encryption }) => encryption));
  if (!source?.encryption) return null;
  const { encryption, rights, ownerPassword, security } = source;
  return (
    <>
      <Heading icon="lock">{t('Protection')}</Heading>
      <p className="hint">
        {rights && isForPeople(encryption)
          ? t('Droits que ce document donne à votre certificat.')
          : rights
            ? t('Droits fixés par l’auteur, en vigueur (Protection › Lever les restrictions).')
            : ownerPassword
              ? t(
                  'Droits fixés par l’auteur : levés avec le mot de passe des droits, ils seront gardés à l’enregistrement.',
                )
              : t('Droits du fichier.')}
      </p>
      <RightsList
        rights={rights ?? encryption.rights}
        encryption={encryption}
        hasOpenPassword={!!security?.userPassword}
      />
    </>
  );
}
