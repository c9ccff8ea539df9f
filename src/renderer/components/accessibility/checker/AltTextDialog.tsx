/*
 * Shows a line for each picture of the document and gathers its description until the user applies
 * them. `load` delivers on two paths: the list through its promise, and previews one at a time
 * through `show`, before or after the list. Both are held apart in state and joined by the key of
 * the picture when drawn. An edit passes through `change`, which may carry the words over to
 * pictures that look the same.
 */
import './AltTextDialog.css';
import { useEffect, useRef, useState } from 'react';
import { DECORATIVE } from '../../../../core/accessibility/tagging/figures';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { Checkbox, Field, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { type AltTextEntry, describeAlike, type ShowPreview } from './altTexts';

interface AltTextDialogProps {
  /**
   * Has to keep its identity from one draw to the next: a new function aborts the running search
   * and starts another, whose list replaces the words typed so far.
   */
  load(signal: AbortSignal, show: ShowPreview): Promise<AltTextEntry[]>;
  /** Tags of another program can only be given words here. */
  mayDecorate: boolean;
  /** Answers whether they were taken: until then the dialog keeps them. */
  onApply(entries: AltTextEntry[]): Promise<boolean>;
  onClose(): void;
}

/**
 * The space keeps the two numbers apart: page 1 with picture 12 gives `1 12`, page 11 with picture
 * 2 gives `11 2`.
 */
const keyOf = ({ page, index }: Pick<AltTextEntry, 'page' | 'index'>) => `${page} ${index}`;

export function AltTextDialog({ load, mayDecorate, onApply, onClose }: AltTextDialogProps) {
  // Undefined while the search runs; empty when it found nothing or failed.
  const [entries, setEntries] = useState<AltTextEntry[]>();
  const [previews, setPreviews] = useState<ReadonlyMap<string, { url: string; look: string }>>(new Map());
  /** Keys of the pictures of which the user has said something himself. */
  const own = useRef(new Set<string>());
  const [trouble, setTrouble] = useState('');

  useEffect(() => {
    const loading = new AbortController();
    const { signal } = loading;
    const urls: string[] = [];
    function show(entry: Pick<AltTextEntry, 'page' | 'index'>, preview: Blob, look: string) {
      // A preview that comes after the cleanup would make a URL that nobody revokes.
      if (signal.aborted) return;
      const url = URL.createObjectURL(preview);
      urls.push(url);
      // Built on the map before it, since several previews may come between two draws, and copied,
      // since React compares by identity.
      setPreviews(before => new Map(before).set(keyOf(entry), { url, look }));
    }
    load(signal, show).then(
      found => signal.aborted || setEntries(found),
      error => {
        if (signal.aborted) return;
        setTrouble(describeLoadError(error));
        // The empty list ends the notice of the search and takes the apply button away; `trouble`
        // keeps the dialog from also claiming that there are no pictures.
        setEntries([]);
      },
    );
    return () => {
      // Aborting first keeps `show` from adding to `urls` once they are revoked.
      loading.abort();
      for (const url of urls) URL.revokeObjectURL(url);
    };
  }, [load]);

  function change(changed: AltTextEntry, alt: string) {
    const lookOf = (entry: AltTextEntry) => previews.get(keyOf(entry))?.look;
    const look = lookOf(changed);
    // While the preview of the changed picture is still to come, its look is undefined and nothing
    // counts as alike: two unknown looks must not match.
    const isAlike = (entry: AltTextEntry) => look !== undefined && lookOf(entry) === look;
    const isOwn = (entry: AltTextEntry) => own.current.has(keyOf(entry));
    setEntries(entries && describeAlike(entries, changed, alt, isAlike, isOwn));
    // Only after `describeAlike`, which has to know whether the user had spoken of this picture
    // before. Marked earlier, the first words typed for a picture that follows another would
    // spread to the rest of its group.
    own.current.add(keyOf(changed));
  }

  async function apply() {
    // A refusal leaves the dialog open with its entries, so nothing typed is lost.
    if (entries && (await onApply(entries))) onClose();
  }

  return (
    <Dialog
      title={t('Texte de remplacement des images')}
      size="medium"
      onClose={onClose}
      answer={
        entries?.length === 0 ? undefined : { label: t('Appliquer'), give: apply, disabled: !entries, byButton: true }
      }
    >
      <Trouble>{trouble}</Trouble>
      {!entries && <p role="status">{t('Recherche des images du document…')}</p>}
      {entries?.length === 0 && !trouble && <p>{t('Le document ne contient aucune image.')}</p>}
      {entries && entries.length > 0 && (
        <>
          <p className="hint">{hintFor(entries, mayDecorate)}</p>
          <ul className="alt-texts">
            {entries.map(entry => (
              <AltTextLine
                key={keyOf(entry)}
                entry={entry}
                preview={previews.get(keyOf(entry))?.url}
                mayDecorate={mayDecorate}
                onChange={alt => change(entry, alt)}
              />
            ))}
          </ul>
        </>
      )}
    </Dialog>
  );
}

function hintFor(entries: readonly AltTextEntry[], mayDecorate: boolean) {
  // Spaces alone count as missing, a decorative picture does not: of « Blason », two spaces and
  // `DECORATIVE`, one is missing.
  const missing = entries.filter(({ alt }) => alt !== DECORATIVE && !alt.trim()).length;
  return [
    t(
      'Décrivez ce que montre chaque image, en une phrase courte (« Blason de la commune », « Plan du cimetière, carré B »).',
    ),
    mayDecorate
      ? t('Cochez « Décorative » pour une image qui n’apporte aucune information.')
      : t('Une image qui n’apporte aucune information se change en artefact dans le volet Balises.'),
    entries.length > 1 && t('La description d’une image va aussi à celles qui lui sont identiques.'),
    missing > 0 && t('{missing} image(s) sans description.', { missing }),
  ]
    .filter(Boolean)
    .join(' ');
}

interface AltTextLineProps {
  entry: AltTextEntry;
  preview: string | undefined;
  mayDecorate: boolean;
  onChange(alt: string): void;
}

/**
 * Keeps no state of its own: each keystroke goes up through `onChange` and comes back as `alt`.
 * Page and index count from 0 but are shown from 1, so page 1, index 0 reads « Page 2, image 1 ».
 * Until a preview comes, the page stands in its place.
 */
function AltTextLine({ entry: { page, index, alt }, preview, mayDecorate, onChange }: AltTextLineProps) {
  // The mark shares the field with the words, so it must not show up in the input. Ticking the box
  // replaces what was typed, and unticking leaves an empty description.
  const isDecorative = alt === DECORATIVE;
  const place = `${t('Page')} ${page + 1}`;
  const name = `${place}${t(', image')} ${index + 1}`;
  return (
    <li>
      <div className="alt-text-preview">{preview ? <img src={preview} alt="" /> : place}</div>
      <Field label={name}>
        <input
          spellCheck
          placeholder={t('Description de l’image')}
          value={isDecorative ? '' : alt}
          disabled={isDecorative}
          onChange={event => onChange(event.target.value)}
        />
      </Field>
      {mayDecorate && (
        <Checkbox
          label={t('Décorative')}
          aria-label={`${t('Décorative')}, ${name}`}
          title={t('Les lecteurs d’écran passent cette image.')}
          checked={isDecorative}
          onChange={isDecorative => onChange(isDecorative ? DECORATIVE : '')}
        />
      )}
    </li>
  );
}
