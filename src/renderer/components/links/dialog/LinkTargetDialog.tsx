/*
 * The dialog that creates a link or edits an existing one: its target, further steps, window, look
 * and protection. A draft holds the fields of the target; each render derives the real target and
 * steps from it, and OK passes them on only when both are complete. A link that was protected on
 * opening is frozen until its box is unticked, and OK then merely closes the dialog. The draft
 * also allows for destinations that arrive after the dialog has opened.
 */
import { useState } from 'react';
import { isLinkableFile, normalizeUrl } from '../../../../core/document/addresses';
import { chosenTarget, draftOf, isPageNumber, type TargetDraft } from '../../../../core/links/linkDraft';
import type { LinkStyle, NewLink } from '../../../../core/links/newLink';
import { type ThenStep, targetsOfSteps, toStep } from '../../../../core/links/thenSteps';
import { t } from '../../../i18n';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import type { LinkFiles } from '../linkFiles';
import { LookFields } from './LookFields';
import { pageFields } from './pageFields';
import { TargetFields } from './TargetFields';
import { ThenStepsEditor } from './ThenStepsEditor';

/** What a link does, and how it looks. */
export interface LinkAnswer extends Pick<NewLink, 'target' | 'then' | 'window'> {
  style: LinkStyle;
  /** New links are to look like this too. */
  asDefault: boolean;
  /**
   * Whether the link is protected; it is sent with the rest, so ticking the box takes effect on
   * OK.
   */
  locked: boolean;
}

interface LinkTargetDialogProps {
  pages: readonly { id: string }[];
  /** The number, from 1, of the page that the link lies on. */
  currentPage: number;
  /** The link that is being edited. */
  initial?: NewLink | undefined;
  initialStyle: LinkStyle;
  files: LinkFiles;
  onOk(answer: LinkAnswer): void;
  onClose(): void;
}

/**
 * The undefined entry leaves the choice to the options, and is also what a new link starts with.
 */
const WINDOWS = [
  { value: undefined, label: t('la fenêtre réglée dans les Options') },
  { value: 'new', label: t('une nouvelle fenêtre (à côté du document)') },
  { value: 'same', label: t('la fenêtre existante (à la place du document)') },
] as const;

const LABELS: Record<TargetDraft['kind'], string> = {
  page: t('Aller à la page'),
  url: t('Ouvrir l’adresse web'),
  file: t('Ouvrir un autre fichier'),
  attachment: t('Ouvrir une pièce jointe'),
  dest: t('Aller à une destination nommée'),
  command: t('Lancer une commande'),
  form: t('Action de formulaire'),
};

/** Of what has been typed; an empty field says enough. */
function troubleOf({ kind, pageNumber, url, path }: TargetDraft, pageCount: number): string | undefined {
  // A page number is checked even when the field is empty, whereas an empty address or path below
  // gives no message and is left to the refusal of OK.
  if (kind === 'page' && !isPageNumber(pageNumber, pageCount))
    return t('Numéro de page entre 1 et {n}.', { n: pageCount });
  if (kind === 'url' && url.trim() && !normalizeUrl(url))
    return t('Adresse non valable : seules les adresses web (http, https) et de messagerie sont acceptées.');
  if (kind === 'file' && path.trim() && !isLinkableFile(path))
    return t('Un lien n’ouvre jamais un programme, un script ou un raccourci.');
  return undefined;
}

export default function LinkTargetDialog(props: LinkTargetDialogProps) {
  const { pages, currentPage, initial, initialStyle, files, onOk, onClose } = props;
  // Made anew at each render, so chosenTarget works with the current pages, while start keeps what
  // draftOf gave on opening.
  const context = { pages, pageBox: files.pageBox, initial: initial?.target };
  // Also serves as a mark: as long as the draft is this very object, the user has not touched it.
  const [start] = useState(() => draftOf(context, currentPage, files.destinations));
  const [draft, setDraft] = useState(start);
  const [window, setWindow] = useState(initial?.window);
  const [locked, setLocked] = useState(!!initial?.locked);
  // Converted once on opening; later changes to initial do not reach the steps being edited.
  const [steps, setSteps] = useState<readonly ThenStep[]>(() => (initial?.then ?? []).map(step => toStep(step, pages)));
  const [style, setStyle] = useState(initialStyle);
  const [asDefault, setAsDefault] = useState(false);

  // Both must hold. A link that was protected on opening is frozen, becomes editable when the box
  // is unticked and freezes again when it is ticked. One that was free on opening never freezes,
  // so it can be edited and protected in one go.
  const isFrozen = !!initial?.locked && locked;
  // The destinations of a long file may have come after the dialog.
  const complete = (draft: TargetDraft): TargetDraft =>
    draft === start && !draft.dest ? { ...draft, dest: files.destinations[0] ?? '' } : draft;
  // The draft as shown and judged. If it opened with no destination and "a" arrives later as the
  // first one, dest reads "a" here although the state still holds an empty string.
  const known = complete(draft);
  // The late destination is filled in before the change is applied. The first edit makes a new
  // object that differs from start, so without this step the destination on display would be lost.
  const changeDraft = (change: Partial<TargetDraft>) => setDraft(draft => ({ ...complete(draft), ...change }));
  // Falsy while the target is incomplete, which both answer and the refusal rely on.
  const target = chosenTarget(known, start, context);
  const then = targetsOfSteps(steps, pages);

  function answer() {
    // Nothing is sent for a frozen link, so OK is not refused for it either, even if its target
    // could not be completed.
    if (isFrozen) return onClose();
    if (target && then) onOk({ target, then, window, style, asDefault, locked });
  }
  // The target is mentioned before the steps. When both are there the value is false; an empty
  // list of steps is truthy and so counts as complete.
  const missing = target ? !then && t('Complétez les actions à la suite.') : t('Complétez la cible du lien.');

  /** At first only where it keeps the user from all the rest. */
  const protection = (
    <Row>
      <Checkbox
        label={t('Protégé (ni déplacé, ni modifié, ni supprimé)')}
        title={t('Le lien ne peut plus être déplacé, modifié ni supprimé tant que la case reste cochée')}
        checked={locked}
        onChange={setLocked}
      />
      {isFrozen && <p className="hint">{t('Lien protégé : décochez « Protégé » pour le modifier.')}</p>}
    </Row>
  );

  return (
    <Dialog
      title={initial ? t('Modifier le lien') : t('Créer un lien')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('OK'), give: answer, refusal: !isFrozen && missing }}
    >
      {initial?.locked && protection}
      <fieldset className="unframed" disabled={isFrozen}>
        <TargetFields
          draft={known}
          onChange={changeDraft}
          label={t('Cible du lien')}
          labels={LABELS}
          page={pageFields({
            draft: known,
            hasOwnArrival: start.arrival === 'read',
            onChange: changeDraft,
            pageCount: pages.length,
          })}
          fileDetails={
            <Select
              label={t('Ouvrir dans')}
              aria-label={t('Fenêtre d’ouverture')}
              value={window}
              options={WINDOWS}
              onChange={setWindow}
            />
          }
          trouble={troubleOf(known, pages.length)}
          takesFocus
          files={files}
        />
        <Heading icon="bolt">{t('Puis, à la suite')}</Heading>
        <ThenStepsEditor
          steps={steps}
          onChange={setSteps}
          pages={pages}
          destinations={files.destinations}
          disabled={isFrozen}
        />
        <Heading icon="eye">{t('Apparence')}</Heading>
        <LookFields style={style} onChange={setStyle} />
        <Checkbox
          label={t('Utiliser cette apparence pour les nouveaux liens')}
          checked={asDefault}
          onChange={setAsDefault}
        />
      </fieldset>
      {!initial?.locked && protection}
    </Dialog>
  );
}
