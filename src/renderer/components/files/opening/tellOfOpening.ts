/*
 * Chooses what the status bar says once documents have been opened or merged. One weighty notice,
 * with a pointer to the XFA form where it applies, goes before the plain confirmation, and the
 * invitation to fill in fields is started only after that confirmation. Two messages come later,
 * when fields answer or comments have been read. Each notes the document's edition before it waits
 * and gives up if another edition is in place afterwards. The announcement and the facts noted for
 * each source do not depend on which notice was chosen.
 */
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { deniedRightsText } from '../../../../core/pdf/encryption/permissions';
import { isCutShort } from '../../../../core/pdf/file/lacksEnd';
import { t } from '../../../i18n';
import { noteDocumentFacts } from '../../../pdf/opening/noteDocumentFacts';
import type { DocumentFile } from '../../../pdf/opening/source';
import { loadAccessibility } from '../../../state/accessibility';
import { documentState, documentTitle, pageCounts } from '../../../state/document/document';
import { authorRights, savingDenied } from '../../../state/document/protection';
import { fieldsAnswer } from '../../../state/forms/formFilling';
import { loadFormSettings } from '../../../state/forms/formSettings';
import { setNotice, setStatus, status } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { announcement } from './Announcement';

/** In the status bar, to screen readers and in the journal. */
export function tellOfOpening(app: AppWindow, files: readonly DocumentFile[]) {
  const title = app.get(documentTitle);
  const { pages, sources } = app.get(documentState);
  const { length } = pages;
  // A form that nobody finds is worse than two sentences.
  const notice = [whatMattersMost(app, files), wayToXfa(app)].filter(Boolean).join(' ');
  // The plain confirmation names the first file; an empty list gives an empty name instead of
  // failing.
  const { name } = files[0] ?? { name: '' };
  if (notice) setNotice(app, notice);
  else {
    setStatus(
      app,
      files.length > 1 ? t('{length} documents fusionnés', { length: files.length }) : t('Ouvert : {name}', { name }),
    );
    // Must come after setStatus: inviteToFill runs up to its first await at once and remembers the
    // message it finds, which has to be the confirmation just set.
    void inviteToFill(app);
  }
  // Runs beside any notice: tellOfForeignMarks adds its sentence to a message that stays, unless
  // that message is the invitation.
  if (!files[0]?.recovery) void tellOfMarks(app);
  const text =
    length > 1
      ? t('Document {title} ouvert : {length} pages.', { title, length })
      : t('Document {title} ouvert : 1 page.', { title });
  if (length > 0 && loadAccessibility().announce) app.set(announcement, { text });
  for (const source of sources) void noteDocumentFacts(source);
}

/** Undefined without signatures. */
export function signedNotice(app: AppWindow) {
  // Summed over the sources, so two merged files with 1 and 2 signatures are announced as 3.
  const signed = app.get(documentState).sources.reduce((count, source) => count + source.signatureCount, 0);
  return signed
    ? t('Ce document porte {signed} signature(s) numérique(s) : toute modification l’invalidera.', { signed })
    : undefined;
}

/** What the user should know before going on, if anything. */
function whatMattersMost(app: AppWindow, files: readonly DocumentFile[]) {
  const { sources } = app.get(documentState);
  const { length } = files;
  const name = files[0]?.name ?? '';
  // The first source with rights stands for the whole document: its rights and its encryption
  // decide the wording of the cases below.
  const restricted = sources.find(source => source.rights);
  const rights = restricted?.rights;
  const ofPerson = isForPeople(restricted?.encryption);
  // Worked out here but returned last, so that every other case goes before it.
  const ofSignatures = signedNotice(app);

  // Only the first file is asked for these, and an empty list leaves all three undefined.
  const { interrupted, recovery, notice } = files[0] ?? {};
  if (notice) return notice;
  // Only for a file opened alone; in a merge, a recovered first file falls through to the cases
  // below.
  if (length === 1 && recovery)
    return t('Document récupéré : {name}. Enregistrez-le pour garder ses modifications.', { name });
  // Must be tested before the plain interrupted case, which would match too and leave out that the
  // last changes are gone.
  if (interrupted?.dirty)
    return t('« {name} » est de nouveau ouvert, sans ses dernières modifications : l’onglet s’était arrêté.', { name });
  if (interrupted) return t('« {name} » est de nouveau ouvert : l’onglet s’était arrêté.', { name });
  // What is left of it may look like a whole document.
  const cut = files.find(({ bytes }) => bytes.length > 0 && isCutShort(bytes));
  // Any of the files may be the cut one, so the sentence names that file and not the first. Empty
  // files are passed over before isCutShort is asked.
  if (cut)
    return t(
      '« {name} » est incomplet : la fin du fichier manque, et des textes ou des images ont pu disparaître avec elle. Copiez-le ou téléchargez-le de nouveau.',
      { name: cut.name },
    );
  // The certificate cases stand before the password cases, whose sentences send the user to lift
  // restrictions with a password that a recipient does not have.
  if (ofPerson && app.get(savingDenied))
    return t('Votre certificat ouvre ce document en consultation seulement : il ne peut pas être modifié.');
  if (rights && ofPerson) return deniedRightsText(rights);
  if (app.get(savingDenied))
    return t(
      'Document protégé par son auteur contre les modifications : consultation seulement. Protection › Lever les restrictions, avec le mot de passe des droits.',
    );
  // The denied rights are put in front of the advice. Should their text be empty, trim takes off
  // the space that would be left at the start.
  if (rights)
    return t('{deniedRights} Protection › Lever les restrictions, avec le mot de passe des droits.', {
      deniedRights: deniedRightsText(rights),
    }).trim();
  // Reached only when no source has rights in force, since every branch above with rights has
  // returned.
  if (sources.some(source => source.ownerPassword))
    return t('Ouvert : {name}. Restrictions de l’auteur levées (mot de passe des droits).', { name });
  if (length === 1 && files[0]?.unsaved)
    return t('Nouveau document : {name}. Enregistrez-le pour le garder.', { name });
  return ofSignatures;
}

/** Where its pages have fields too, one fills in those: only there, sums follow. */
function wayToXfa(app: AppWindow) {
  // Only the first source is looked at. The result may be false or undefined, which the caller
  // filters out before joining the sentences.
  const [first] = app.get(documentState).sources;
  return (
    first?.hasXfa &&
    !first.fieldCount &&
    t('Ce document contient un formulaire XFA : Formulaires › Formulaire XFA pour l’afficher et le remplir.')
  );
}

/** Said once the fields answer, which takes some time in a large form. */
async function inviteToFill(app: AppWindow) {
  const { sources, edition } = app.get(documentState);
  // Nothing is awaited or loaded when no source has a field to fill in, or when the user has
  // turned this announcement off.
  if (!sources.some(({ fillableCount }) => fillableCount) || !loadFormSettings().announce) return;
  const { message } = app.get(status);
  await until(app, fieldsAnswer, Boolean);
  const { invitation } = await import('./tellLater');
  // Other words than those of the opening matter more. Those may have been read and gone.
  if (app.get(documentState).edition !== edition || !['', message].includes(app.get(status).message)) return;
  // Reached when the status is empty or still shows the message noted before the wait. If another
  // message has taken its place meanwhile, that one is kept.
  setNotice(app, invitation(app));
}

/** The marks are found with the comments, which takes some time in a long document. */
async function tellOfMarks(app: AppWindow) {
  const { edition } = app.get(documentState);
  const isOther = () => app.get(documentState).edition !== edition;
  // A change of edition ends the wait too; otherwise it would go on until the comments of some
  // other document had been read.
  await until(app, documentState, ({ commentsRead, arriving }) => isOther() || (commentsRead && !arriving));
  const { foreignMarks: marks } = app.get(pageCounts);
  // The edition is tested again because the wait may have ended for that reason, and the count
  // would then belong to another document. Nothing is said either when there are no marks or when
  // the author forbids modification, as the sentence proposes applying them.
  if (isOther() || !marks || app.get(authorRights).modificationDenied) return;
  const { tellOfForeignMarks } = await import('./tellLater');
  // Loading the module is one more wait, so the edition is compared a last time right before the
  // message is set.
  if (!isOther()) tellOfForeignMarks(app, marks);
}
