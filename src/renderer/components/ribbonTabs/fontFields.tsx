import { type KeyboardEvent, useRef, useState } from 'react';
import { cssFamily } from '../../../core/addedObjects/cssFamily';
import { t } from '../../i18n';
import { LateProposals } from '../kit/controls/LateProposals';
import { numberText } from '../kit/controls/listOptions';
import { STANDARD_FAMILIES } from '../kit/controls/standardFamilies';
import { PROPOSING, selectOnEntry } from '../kit/keys/focus';
import { focusText } from '../kit/typedBox/takeFocus';

interface FontListProps {
  family: string;
  title: string;
  installed: readonly string[];
  /** The fonts that only this document has. */
  ofDocument?: readonly string[];
  onChange(family: string): void;
}

/** Each font is shown in its own letters. */
export function FontList({ family, title, installed, ofDocument = [], onChange }: FontListProps) {
  const option = (id: string, label = id) => (
    <option key={id} value={id} style={{ fontFamily: cssFamily(id) }}>
      {label}
    </option>
  );
  const group = (label: string, families: readonly string[]) =>
    families.length > 0 && <optgroup label={label}>{families.map(id => option(id))}</optgroup>;
  const isListed = [...installed, ...ofDocument, ...STANDARD_FAMILIES.map(({ id }) => id)].includes(family);
  return (
    <select
      className="font-list"
      aria-label={t('Police')}
      title={title}
      style={{ fontFamily: cssFamily(family) }}
      value={family}
      onChange={event => onChange(event.target.value)}
    >
      {/* That of a text from another workstation. */}
      {!isListed && option(family)}
      {group(t('Polices du document'), ofDocument)}
      <optgroup label={t('Polices standard du PDF')}>
        {STANDARD_FAMILIES.map(({ id, label }) => option(id, label))}
      </optgroup>
      {group(t('Polices de ce poste (incorporées au PDF)'), installed)}
    </select>
  );
}

interface SizeFieldProps {
  size: number | undefined;
  sizes: readonly number[];
  onChange(size: number): void;
}

/** A usual size holds at once, any other with Enter or on leaving. What is typed stays: "10" may become "105". */
export function SizeField({ size, sizes, onChange }: SizeFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  const [draft, setDraft] = useState<string | null>(null);
  const read = (text: string) => Number(text.replace(',', '.'));
  const text = draft ?? (size === undefined ? '' : numberText(size));
  function write(text: string) {
    setDraft(text);
    if (sizes.includes(read(text)) && read(text) !== size) onChange(read(text));
  }
  function finish() {
    const typed = read(draft ?? '');
    if (typed >= 1 && typed <= 500 && typed !== size) onChange(typed);
    setDraft(null);
  }
  function takeKey(press: KeyboardEvent) {
    if (press.key === 'Escape') setDraft(null);
    if (press.key !== 'Enter') return;
    // Or the text would get the key too, and a line more in place of what is selected.
    press.preventDefault();
    finish();
    focusText();
  }
  return (
    <>
      <input
        {...PROPOSING}
        ref={field}
        className="size-field"
        inputMode="decimal"
        aria-label={t('Taille')}
        title={t('Taille en points : choisissez-la ou tapez-la (1 à 500), puis Entrée')}
        value={text}
        onFocus={selectOnEntry}
        onChange={event => write(event.target.value)}
        onKeyDown={takeKey}
        onBlur={finish}
      />
      <LateProposals field={field} text={text} write={write} entries={sizes.map(numberText)} byClick />
    </>
  );
}
