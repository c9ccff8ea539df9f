/*
 * Edits one or several watermarks in a draft that reaches the caller only on apply. One item of
 * the draft is current, and the fields, presets and saved templates act on that one while the
 * preview shows them all. Applying first looks for an unfinished item, then for one whose pages
 * can't be read, and makes it current instead of closing.
 */
import './WatermarkDialog.css';
import { useState } from 'react';
import { rangeRefusal } from '../../../../core/decorations/rangeChoice';
import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import {
  addItem,
  changeItem,
  currentItem,
  type DraftItem,
  type ItemChange,
  misreadItem,
  pagesOf,
  removeItem,
  replaceItem,
  settingsOf,
  unfinishedItem,
  watermarkDraft,
} from '../../../../core/decorations/watermarkDraft';
import type { PageChoice } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { watermarkTemplates } from '../../../state/decorations/watermarks';
import { Button } from '../../kit/controls/Button';
import { RadioGroup, Row, Trouble } from '../../kit/controls/fields';
import { ShelfPicker } from '../../kit/controls/ShelfPicker';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { PreviewPages } from '../PagePreview';
import { ImageFields } from './ImageFields';
import { PlaceFields } from './PlaceFields';
import { TextFields } from './TextFields';
import { useImageChoice } from './useImageChoice';
import { WatermarkPagePreview } from './WatermarkPagePreview';
import { WATERMARK_PRESETS, withPreset } from './watermarkPresets';

interface WatermarkDialogProps {
  /** Null begins with the usual one, and there is nothing to remove. */
  value: WatermarkSettings | null;
  /** Null to remove the watermark. */
  onApply(watermark: WatermarkSettings | null): void;
  /**
   * Called right after onApply as well, both when applying and when removing.
   */
  onClose(): void;
  preview?: PreviewPages | undefined;
}

/**
 * What the field components get: the current item, and a way to change part of its settings and,
 * if given, its page choice.
 */
export interface ItemProps {
  item: DraftItem;
  change(change: ItemChange, pages?: PageChoice): void;
}

const KINDS = [
  { value: 'text', label: t('Texte') },
  { value: 'image', label: t('Image') },
] as const;

/** Edits the watermarks of the document, or of anything else that keeps such settings. */
export function WatermarkDialog({ value, onApply, onClose, preview }: WatermarkDialogProps) {
  // The value is read at the first render only: if it changes while the dialog is open, the draft
  // stays as it is.
  const [draft, setDraft] = useState(() => watermarkDraft(value));
  // The image arrives later, with the id of the item it was chosen for. It goes to that item even
  // if another has become current, and the updater form keeps edits made meanwhile.
  const images = useImageChoice((id, image) => setDraft(draft => changeItem(draft, id, { kind: 'image', ...image })));
  const templates = watermarkTemplates.useEntries();
  const { items } = draft;
  const item = currentItem(draft);
  // Keeps the current item alone, not the whole draft. An image watermark without its image is
  // refused by throwing.
  function saveTemplate(name: string) {
    const value = item.settings;
    // The list would leave it out when it is read again.
    if (value.kind === 'image' && !value.image) throw new Error(t('Choisissez une image.'));
    watermarkTemplates.keep({ name, value });
  }
  // Any edit clears the last message, which may no longer hold. The change goes to the item that
  // was current at this render.
  function change(change: ItemChange, pages?: PageChoice) {
    images.setTrouble('');
    setDraft(draft => changeItem(draft, item.id, change, pages));
  }
  const fields = { item, change };

  // Stops at the first problem and shows the item that has it, so onApply and onClose run only for
  // a draft that passed both checks.
  function apply() {
    const unfinished = unfinishedItem(draft);
    if (unfinished) {
      setDraft({ ...draft, current: unfinished.id });
      const isImage = unfinished.settings.kind === 'image';
      // Set after the switch to the unfinished item, so that the message is about the fields now
      // displayed.
      return images.setTrouble(isImage ? t('Choisissez une image.') : t('Saisissez le texte du filigrane.'));
    }
    // The pages of another watermark can't be read: it tells what is wrong with them.
    const misread = misreadItem(draft);
    if (misread) return setDraft({ ...draft, current: misread.id });
    onApply(settingsOf(draft));
    onClose();
  }
  function remove() {
    onApply(null);
    onClose();
  }

  // The refusal covers a running image read and the page range of the current item alone; the
  // ranges of the other items are checked in apply.
  return (
    <Dialog
      title={t('Filigrane')}
      size="wide"
      className="watermark-dialog"
      onClose={onClose}
      answer={{
        label: t('Appliquer'),
        give: apply,
        refusal: images.busy ? t('Lecture…') : rangeRefusal(pagesOf(item)),
      }}
      aside={value && <Button onClick={remove}>{t('Supprimer')}</Button>}
    >
      <div className="watermark-settings">
        <Row>
          {t('Prêts à l’emploi :')}
          {WATERMARK_PRESETS.map(preset => (
            <Button key={preset.label} onClick={() => change(withPreset(preset, item.settings))}>
              {preset.label}
            </Button>
          ))}
        </Row>
        <ShelfPicker
          label={t('Mes filigranes')}
          entries={templates}
          onPick={({ value }) => setDraft(draft => replaceItem(draft, value))}
          onSave={saveTemplate}
          onDelete={watermarkTemplates.remove}
        />
        <Row role="group" aria-label={t('Filigranes du document')}>
          {items.map(({ id, settings }, index) => (
            <Button key={id} aria-pressed={id === item.id} onClick={() => setDraft({ ...draft, current: id })}>
              {settings.kind === 'image'
                ? `${t('Image')} ${index + 1}`
                : t('« {label} »', { label: settings.text.slice(0, 14) || t('Texte') })}
            </Button>
          ))}
          <Button
            icon="plus"
            title={t('Ajouter un autre filigrane (par exemple un logo en plus du texte)')}
            onClick={() => setDraft(addItem)}
          >
            {t('Ajouter')}
          </Button>
          {items.length > 1 && <Button onClick={() => setDraft(removeItem)}>{t('Retirer celui-ci')}</Button>}
        </Row>
        <RadioGroup
          label={t('Filigrane')}
          value={item.settings.kind}
          options={KINDS}
          onChange={kind => change({ kind })}
        />
        {item.settings.kind === 'text' ? <TextFields {...fields} /> : <ImageFields {...fields} images={images} />}
      </div>
      <div className="watermark-settings">
        <PlaceFields {...fields} pageCount={preview?.count} />
      </div>
      <div className="watermark-side">
        <WatermarkPagePreview items={settingsList(items)} pages={preview} />
        <Trouble>{images.trouble}</Trouble>
      </div>
    </Dialog>
  );
}

/**
 * Taking the first item apart from the rest keeps the type of a list with at least one entry,
 * which WatermarkPagePreview requires; a plain map would lose it.
 */
const settingsList = ([main, ...others]: ReturnType<typeof watermarkDraft>['items']) =>
  [main.settings, ...others.map(({ settings }) => settings)] as const;
