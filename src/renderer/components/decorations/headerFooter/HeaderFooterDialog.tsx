/*
 * Holds a draft of the settings, which the fields edit and the sample draws, and gives it to the
 * caller only when the user applies it. The draft goes down to each part and comes back whole
 * through `setDraft`. Beside it stand the slot for tokens and the page choice as entered, which
 * the settings have no place for. Applying and removing both close the dialog; closing alone
 * changes nothing outside.
 */
import './HeaderFooterDialog.css';
import { useState } from 'react';
import { changeSettings, draftOf, type Slot } from '../../../../core/decorations/draft/draft';
import { DEFAULT_HEADER_FOOTER, type HeaderFooterSettings } from '../../../../core/decorations/headerFooter';
import { choiceOf, rangeRefusal } from '../../../../core/decorations/rangeChoice';
import { t } from '../../../i18n';
import { headerFooterTemplates } from '../../../state/decorations/headerFooterTemplates';
import { Button } from '../../kit/controls/Button';
import { ShelfPicker } from '../../kit/controls/ShelfPicker';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { PreviewPages } from '../PagePreview';
import { RangeChoice } from '../RangeChoice';
import { BandGrid } from './BandGrid';
import { CounterFields } from './CounterFields';
import { DocumentSample } from './DocumentSample';
import { LookFields } from './LookFields';
import { SamplePage } from './SamplePage';
import { SectionFields } from './SectionFields';

interface HeaderFooterDialogProps {
  /** Null shows the usual settings, and there is nothing to remove. */
  value: HeaderFooterSettings | null;
  /** Null to remove the header and footer. */
  onApply(settings: HeaderFooterSettings | null): void;
  onClose(): void;
  title?: string | undefined;
  /** Above everything else. */
  note?: string | undefined;
  /** Of the document that the settings are for; without it an invented page stands there. */
  preview?: PreviewPages | undefined;
}

/** Edits a header and footer, of the document or of anything else that keeps such settings. */
export function HeaderFooterDialog({ value, onApply, onClose, title, note, preview }: HeaderFooterDialogProps) {
  // Built once, at the first drawing: a `value` that changes later does not disturb the editing.
  // The default is spread into a new object, so the draft is not built on the shared one.
  const [draft, setDraft] = useState(() => draftOf(value ?? { ...DEFAULT_HEADER_FOOTER }));
  // Until a text has had the focus, tokens go to the middle of the footer. The slot is kept here
  // because `BandGrid` sets it and `CounterFields` needs it too.
  const [slot, setSlot] = useState<Slot>({ band: 'footer', side: 'center' });
  const templates = headerFooterTemplates.useEntries();
  const { settings } = draft;
  // Kept apart from `settings.range` because a choice may be unreadable for a while and then has
  // no range. The draft keeps the last readable one meanwhile, and `rangeRefusal` gives the dialog
  // the reason not to apply.
  const [pages, setPages] = useState(() => choiceOf(settings.range));
  const editing = { draft, onChange: setDraft };
  // The parameter hides the settings of the draft on purpose of the caller: the remove button
  // passes null, the answer passes the draft's settings.
  function apply(settings: HeaderFooterSettings | null) {
    onApply(settings);
    onClose();
  }
  // Replaces the whole draft, with its sections and the selected one. The page choice must follow,
  // or the old one would stay on screen and in the refusal while the draft had the range of the
  // template.
  function pickTemplate(value: HeaderFooterSettings) {
    setDraft(draftOf(value));
    setPages(choiceOf(value.range));
  }

  return (
    <Dialog
      title={title ?? t('En-tête et pied de page')}
      size={preview ? 'wide' : 'medium'}
      className="header-footer-dialog"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: () => apply(settings), refusal: rangeRefusal(pages) }}
      aside={value && <Button onClick={() => apply(null)}>{t('Supprimer')}</Button>}
    >
      {note && <p className="hint">{note}</p>}
      <div className="header-footer-settings">
        <ShelfPicker
          label={t('Modèle')}
          entries={templates}
          onPick={({ value }) => pickTemplate(value)}
          onSave={name => headerFooterTemplates.keep({ name, value: settings })}
          onDelete={headerFooterTemplates.remove}
        />
        <SectionFields {...editing} />
        <BandGrid {...editing} slot={slot} onSlot={setSlot} />
        <LookFields {...editing} />
        <RangeChoice
          pageCount={preview?.count}
          value={pages}
          onChange={(pages, range) => {
            // Stored even when it can't be read, otherwise a half-typed range would vanish from
            // the field.
            setPages(pages);
            if (range) setDraft(changeSettings(draft, { range }));
          }}
        />
        <CounterFields {...editing} slot={slot} />
      </div>
      {preview ? <DocumentSample draft={draft} pages={preview} /> : <SamplePage draft={draft} />}
    </Dialog>
  );
}
