/*
 * Selects, adds, moves, links and removes sections, each by asking a core function for the next
 * draft. The list in the settings is indexed from 0, and -1 stands for the part before it, which
 * has no entry and so can't be moved, linked or removed here. The start page typed for a new
 * section is part of the draft too, where `addSection` can find it.
 */
import { isLinked } from '../../../../core/decorations/draft/draft';
import {
  addSection,
  linkSection,
  moveSection,
  removeSection,
  sectionPages,
  selectSection,
} from '../../../../core/decorations/draft/sections';
import type { HeaderFooterSettings } from '../../../../core/decorations/headerFooter';
import { sectionsOf } from '../../../../core/decorations/sections';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { onEnter } from '../../kit/keys/onEnter';
import { describePages } from '../describePages';
import type { EditingProps } from './editing';

export function SectionFields({ draft, onChange }: EditingProps) {
  const { settings, section, newStart } = draft;
  const sections = sectionsOf(settings);
  // Undefined for section -1, as an array has no such element; this hides the row that moves,
  // links and removes.
  const start = sections[section]?.start;
  // Shared by the button and the Enter key in the page field.
  const add = () => onChange(addSection(draft));
  // Properties of an arrow button, which is disabled where the step would leave the list. With two
  // sections the indexes run from -1 to 1: at -1 a step back gives -2, at 1 a step on gives 2, the
  // length, and both are refused.
  const step = (by: number) => ({
    disabled: section + by < -1 || section + by >= sections.length,
    onClick: () => onChange(selectSection(draft, section + by)),
  });

  return (
    <div
      className="header-footer-sections"
      title={t(
        'Sections : à partir d’une page, d’autres textes (par exemple pour les annexes), ou les mêmes que la section précédente si elle y est liée.',
      )}
    >
      {sections.length > 0 && (
        <Row>
          <Select
            label={t('Section')}
            value={section}
            options={[-1, ...sections.keys()].map(index => ({ value: index, label: sectionLabel(settings, index) }))}
            onChange={index => onChange(selectSection(draft, index))}
          />
          <IconButton icon="chevronLeft" label={t('Section précédente')} {...step(-1)} />
          <IconButton icon="chevronRight" label={t('Section suivante')} {...step(1)} />
        </Row>
      )}
      {start !== undefined && (
        <Row>
          <label>
            {t('Première page')}
            <NumberField min={2} value={start} onChange={page => onChange(moveSection(draft, page))} />
          </label>
          <Checkbox
            label={t('Lier à la précédente')}
            checked={isLinked(draft)}
            onChange={linked => onChange(linkSection(draft, linked))}
          />
          <Button onClick={() => onChange(removeSection(draft))}>{t('Supprimer la section')}</Button>
        </Row>
      )}
      <Row>
        <label>
          {t('Nouvelle section à partir de la page')}
          <NumberField
            min={2}
            value={newStart}
            onChange={newStart => onChange({ ...draft, newStart })}
            onKeyDown={onEnter(add)}
          />
        </label>
        <Button onClick={add}>{t('Ajouter la section')}</Button>
      </Row>
    </div>
  );
}

/**
 * Numbers shown start at 1 and indexes at -1, hence the 2: index -1 is section 1, index 0 is
 * section 2. It can stand below the component because it is read only when that is drawn, after
 * the module has run.
 */
const sectionLabel = (settings: HeaderFooterSettings, section: number) =>
  t('Section {n} ({pages})', { n: section + 2, pages: describePages(sectionPages(settings, section)) });
