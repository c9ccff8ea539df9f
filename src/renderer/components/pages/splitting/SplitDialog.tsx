/*
 * Shows the ways to split a document and previews the files that would come of it. Each render
 * follows one path: the choice and the findings give a mode, and the mode and the page count give
 * the parts. The list, the count and `onSplit` all use that same array, so what is previewed is
 * what gets made. The choice itself belongs to the owner; the parts are derived and not stored.
 */
import './SplitDialog.css';
import { type BookmarkEntry, presentLevel, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { splitRanges } from '../../../../core/pages/splitting/splitRanges';
import { overlappingRanges, parseCuts, parseRanges } from '../../../../core/pages/splitting/typedPages';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { PartList } from './PartList';
import { PartNames } from './PartNames';
import { SplitKinds } from './SplitKinds';
import { isNumbered, type SplitChoice, splitMode } from './splitChoice';
import { type PageLooks, useFindings } from './useFindings';

interface SplitDialogProps {
  pageCount: number;
  /** Of the file that is split, without ".pdf". */
  baseName: string;
  /** Null while they are read. */
  bookmarks: readonly BookmarkEntry[] | null;
  /** Null for the open document. */
  sourceName: string | null;
  /**
   * Only adds a notice; it doesn't prevent the split.
   */
  losesPassword: boolean;
  choice: SplitChoice;
  /**
   * Expects the whole choice, unlike the fields inside, which send only what changed.
   */
  onChange(choice: SplitChoice): void;
  /**
   * The ways to look into the pages, handed on to useFindings.
   */
  looks: PageLooks;
  work: DialogWork;
  onBrowse(): void;
  /** Goes back to the open document. */
  onCurrent(): void;
  onSplit(parts: readonly SplitPart[]): void;
  onClose(): void;
}

export function SplitDialog(props: SplitDialogProps) {
  const { pageCount, baseName, bookmarks, sourceName, losesPassword, onChange, looks, work, onSplit, onClose } = props;
  // The remembered level may not exist among these bookmarks, so it is adjusted for display. The
  // owner gets the adjusted level with the next change, because changes are spread over this copy.
  const choice = { ...props.choice, level: presentLevel(bookmarks ?? [], props.choice.level) };
  const { findings, busy, trouble, findText } = useFindings(choice, looks);

  // No mode means that the choice can't be carried out yet, for example a text that hasn't been
  // searched. There are no parts then, and refusal() tells why.
  const mode = splitMode(choice, bookmarks ?? [], findings);
  // Own names count only while the fold is open and the kind of split is numbered. Otherwise null
  // asks for the usual names, though the typed ones stay in the choice.
  const naming = choice.named && isNumbered(choice) ? choice.naming : null;
  const parts = mode ? splitRanges(pageCount, mode, baseName, naming) : [];
  // Only typed ranges or cuts can hold an error. For cuts the ranges stay empty, so no overlap is
  // looked for.
  const typed =
    choice.kind === 'ranges'
      ? parseRanges(choice.ranges, pageCount)
      : { ranges: [], error: choice.kind === 'cuts' ? parseCuts(choice.cuts, pageCount).error : null };
  // Passed on for display and not used in refusal(): ranges such as 1-5 and 4-8 share pages and
  // can still be split.
  const overlap = typed.error ? null : overlappingRanges(typed.ranges);

  // Null means that the dialog may be answered. The order matters: a running analysis comes first,
  // as the parts may yet change; then any parts at all allow the split; the reasons for having
  // none follow, from the particular to the general.
  function refusal() {
    if (busy) return t('Analyse du document…');
    if (parts.length > 0) return null;
    if (choice.kind === 'bookmarks' && !bookmarks) return t('Lecture des signets…');
    if (choice.kind === 'text' && !mode) return t('Cherchez d’abord le texte.');
    return typed.error ?? t('Aucun fichier à créer.');
  }
  return (
    <Dialog
      title={t('Diviser le document')}
      size="medium"
      answer={{ label: t('Choisir le dossier…'), give: () => onSplit(parts), refusal: refusal() }}
      work={work}
      aside={
        !busy &&
        !work.running &&
        parts.length > 0 && (
          <p className="hint" role="status">
            {t('{length} fichier(s) seront créés.', { length: parts.length })}
          </p>
        )
      }
      onClose={onClose}
    >
      <Row>
        {t('Document à diviser :')}
        <b>{sourceName ?? t('le document ouvert')}</b>({t('{count} page(s)', { count: pageCount })})
        <Button disabled={work.running} onClick={props.onBrowse}>
          {t('Parcourir…')}
        </Button>
        {sourceName !== null && (
          <Button disabled={work.running} onClick={props.onCurrent}>
            {t('Le document ouvert')}
          </Button>
        )}
      </Row>
      <p className="hint">
        {sourceName === null
          ? t("Le document ouvert n'est pas modifié : chaque partie est enregistrée dans un nouveau fichier PDF.")
          : t('Le fichier choisi n’est pas modifié : chaque partie est enregistrée dans un nouveau fichier PDF.')}
      </p>
      {losesPassword && <p>{t('Ce fichier est protégé : ses parties seront enregistrées sans mot de passe.')}</p>}
      <WorkFields work={work}>
        <SplitKinds
          pageCount={pageCount}
          bookmarks={bookmarks}
          choice={choice}
          onChange={change => onChange({ ...choice, ...change })}
          findings={findings}
          error={typed.error}
          overlap={overlap}
          busy={busy}
          onFindText={findText}
        />
        <Trouble>{trouble}</Trouble>
        {isNumbered(choice) && <PartNames choice={choice} onChange={change => onChange({ ...choice, ...change })} />}
      </WorkFields>
      {parts.length > 0 && (
        <>
          <Heading icon="eye">{t('Aperçu')}</Heading>
          <PartList parts={parts} />
        </>
      )}
    </Dialog>
  );
}
