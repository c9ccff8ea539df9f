/*
 * Edits the marks to be put on newly scanned pages, as a controlled form that keeps no state of
 * its own. Undefined marks mean that nothing is searched for, and then the checkbox row is all
 * that is drawn. Each edit hands a whole new value to onChange.
 */
import { t } from '../../i18n';
import { NO_MARKS, type ScanMarks } from '../../state/ocr/scanning';
import { Checkbox, optionsOf, Row, Select } from '../kit/controls/fields';
import { PatternBoxes } from '../kit/controls/PatternBoxes';

interface MarkFieldsProps {
  marks: ScanMarks | undefined;
  onChange(marks: ScanMarks | undefined): void;
}

const KINDS: Readonly<Record<ScanMarks['kind'], string>> = {
  highlight: t('surligner'),
  underline: t('souligner'),
  strikeout: t('barrer'),
  redact: t('caviarder'),
};

/** What to look for in the text of the new pages, and how to mark it. */
export function MarkFields({ marks, onChange }: MarkFieldsProps) {
  // Without marks the list is disabled and shows the kind of NO_MARKS, which is also what ticking
  // the box starts from.
  const kinds = (
    <Select
      aria-label={t('Marque')}
      disabled={!marks}
      value={marks?.kind ?? NO_MARKS.kind}
      options={optionsOf(KINDS)}
      onChange={kind => marks && onChange({ ...marks, kind })}
    />
  );
  // Unticking hands up undefined, so the words and patterns entered are not part of the value any
  // more.
  const box = (
    <Row>
      <Checkbox
        label={t('Chercher dans le texte reconnu et')}
        checked={!!marks}
        onChange={on => onChange(on ? NO_MARKS : undefined)}
      />
      {kinds}
    </Row>
  );
  if (!marks) return box;

  // Has to come after the early return: from here on marks is known to be there, and an edit of
  // one field keeps the others.
  const change = (changed: Partial<ScanMarks>) => onChange({ ...marks, ...changed });
  const words = (key: 'terms' | 'masks', placeholder: string) => (
    <input
      type="text"
      aria-label={placeholder}
      placeholder={placeholder}
      value={marks[key]}
      onChange={({ target }) => change({ [key]: target.value })}
    />
  );
  return (
    <>
      {box}
      {words('terms', t('Mots ou expressions, séparés par ; (ex. Dupont ; facture)'))}
      <Row>
        <PatternBoxes chosen={marks.patterns} onChange={patterns => change({ patterns })} />
      </Row>
      {words('masks', t('Masques (A lettre, 9 chiffre, O lettre ou chiffre, X tout), séparés par ;'))}
    </>
  );
}
