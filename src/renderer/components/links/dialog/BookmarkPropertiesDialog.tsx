/*
 * Edits the title, target, further steps and look of one bookmark. The fields live in local state,
 * and each render works out from them either a full set of changes or the reason why OK is
 * refused. OK hands the changes to onApply, so closing the dialog otherwise drops them. Aiming at
 * the page shown is the exception: onRetarget acts at once, outside the draft.
 */
import { useState } from 'react';
import type { Bookmark } from '../../../../core/document/bookmarks';
import { aimChanges, BOOKMARK_COLORS, bookmarkDraft } from '../../../../core/links/bookmarkDraft';
import type { TargetDraft } from '../../../../core/links/linkDraft';
import type { PlacedDestination } from '../../../../core/links/namedDestinations';
import { type ThenStep, targetsOfSteps, toStep } from '../../../../core/links/thenSteps';
import { unlessEmpty } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Swatches } from '../../kit/controls/ColorPicker';
import { Checkbox, Field, Row } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { BookmarkTitle } from '../BookmarkTitle';
import type { LinkFiles } from '../linkFiles';
import { TargetFields } from './TargetFields';
import { ThenStepsEditor } from './ThenStepsEditor';

interface BookmarkPropertiesDialogProps {
  bookmark: Bookmark;
  /** Where it leads now. */
  where: string;
  pages: readonly { id: string }[];
  destinations: readonly PlacedDestination[];
  files: LinkFiles;
  /**
   * Gets the look as it stands in the dialog along with the title, target and steps; asDefault
   * asks for that look on new bookmarks too.
   */
  onApply(changes: Partial<Bookmark>, asDefault: boolean): void;
  /** To the place shown, at once. */
  onRetarget(): void;
  onClose(): void;
}

/**
 * The page kind has no entry here because its label names the present target and is put together
 * at each render.
 */
const LABELS = {
  url: t('Une adresse web'),
  file: t('Un autre fichier (PDF ou document)'),
  attachment: t('Une pièce jointe'),
  dest: t('Une destination nommée'),
  command: t('Une commande'),
  form: t('Une action de formulaire'),
};

/** Of a target that is incomplete. */
const TROUBLES: { [Kind in TargetDraft['kind']]?: string } = {
  url: t('Adresse à compléter : elle commence par https:// ou mailto:.'),
  file: t('Choisissez un PDF (et sa page) ou un document ; jamais un programme ni un script.'),
  form: t('Adresse d’envoi à compléter.'),
  dest: t('Choisissez une destination nommée.'),
  attachment: t('Choisissez une pièce jointe.'),
};

export default function BookmarkPropertiesDialog(props: BookmarkPropertiesDialogProps) {
  const { bookmark, where, pages, destinations, files, onApply, onRetarget, onClose } = props;
  // The draft as it was on opening, kept unchanged so that aimChanges can compare the edited draft
  // with it. It is computed once: destinations that come later do not alter it, so they should be
  // loaded before the dialog is mounted.
  const [start] = useState(() => bookmarkDraft(bookmark, destinations));
  const [draft, setDraft] = useState(start);
  // This state and those below take the bookmark's values on the first render only. Another
  // bookmark needs a new mount, which a key on its id provides.
  const [title, setTitle] = useState(bookmark.title);
  const [bold, setBold] = useState(!!bookmark.bold);
  const [italic, setItalic] = useState(!!bookmark.italic);
  const [color, setColor] = useState(bookmark.color);
  // Steps are edited in a form of their own and turned back into targets by targetsOfSteps below,
  // with the same pages.
  const [steps, setSteps] = useState<readonly ThenStep[]>(() =>
    (bookmark.then ?? []).map(target => toStep(target, pages)),
  );
  const [asDefault, setAsDefault] = useState(false);

  // An unticked box gives undefined, not false, yet the key is still there: the changes thus
  // mention bold even when it has just been taken off.
  const look = { bold: bold || undefined, italic: italic || undefined, color };
  // Falsy while the target is incomplete. The bookmark passed is the current one, which onRetarget
  // may have changed since start was made.
  const aim = aimChanges(draft, start, bookmark, destinations);
  const then = targetsOfSteps(steps, pages);
  // Holds the changes only if the trimmed title, the target and the steps are all usable;
  // otherwise it is falsy and OK gives nothing. An empty list of steps counts as usable, since an
  // empty array is truthy.
  const changes = title.trim() && aim && then && { title: title.trim(), ...look, ...aim, then: unlessEmpty(then) };
  // Names the first obstacle, in the order title, target, steps. A title of two spaces asks for a
  // title even if the target is incomplete too. With nothing missing the value is false, so OK is
  // not refused.
  const missing = !title.trim()
    ? t('Donnez un titre au signet.')
    : aim
      ? !then && t('Complétez les actions à la suite.')
      : t('Complétez la destination.');

  return (
    <Dialog
      title={t('Propriétés du signet')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('OK'), give: () => changes && onApply(changes, asDefault), refusal: missing }}
    >
      <Field label={t('Titre')}>
        <input autoFocus spellCheck value={title} onChange={event => setTitle(event.target.value)} />
      </Field>

      <Heading icon="folder">{t('Destination')}</Heading>
      <TargetFields
        draft={draft}
        onChange={change => setDraft(draft => ({ ...draft, ...change }))}
        label={t('Destination')}
        labels={{
          page: `${t('Une page du document — actuellement :')} ${bookmark.url ? t('adresse web') : where}`,
          ...LABELS,
        }}
        page={{
          details: (
            <Row>
              <Button onClick={onRetarget}>{t('Viser la page affichée')}</Button>
            </Row>
          ),
        }}
        trouble={aim ? undefined : TROUBLES[draft.kind]}
        files={files}
      />

      <Heading icon="bolt">{t('Puis, à la suite')}</Heading>
      <ThenStepsEditor steps={steps} onChange={setSteps} pages={pages} destinations={files.destinations} />

      <Heading icon="eye">{t('Apparence')}</Heading>
      <Row>
        <Checkbox label={<b>{t('Gras')}</b>} checked={bold} onChange={setBold} />
        <Checkbox label={<i>{t('Italique')}</i>} checked={italic} onChange={setItalic} />
        <Swatches label={t('Couleur')} swatches={BOOKMARK_COLORS} value={color} onChange={setColor} />
      </Row>
      <p>
        {t('Aperçu :')} <BookmarkTitle title={title} {...look} />
      </p>
      <Checkbox
        label={t('Utiliser cette apparence par défaut')}
        title={t('Les nouveaux signets prendront ce style (gras, italique, couleur)')}
        checked={asDefault}
        onChange={setAsDefault}
      />
    </Dialog>
  );
}
