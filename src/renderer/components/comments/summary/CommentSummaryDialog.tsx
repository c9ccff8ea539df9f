import { useState } from 'react';
import {
  DEFAULT_SHEETS,
  type SheetChoices,
  SUMMARY_FONT_SIZES,
  SUMMARY_LAYOUTS,
  SUMMARY_SHEETS,
} from '../../../../core/comments/summary/sheets/sheetChoices';
import { SUMMARY_SORTS, type SummarySort } from '../../../../core/comments/summary/summaryItems';
import { colorOfHex, hexOf } from '../../../../core/geometry/color';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { t, ts } from '../../../i18n';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Checkbox, Field, FieldGroup, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { translated } from '../../kit/controls/listOptions';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { RedactedNote } from '../../kit/dialogs/RedactedNote';
import { Section } from '../../kit/dialogs/Section';
import type { SummaryChoices, SummaryFormat } from './summaryChoices';

const OPACITIES = [100, 75, 50, 25].map(percent => ({ value: percent / 100, label: `${percent} %` }));

interface CommentSummaryDialogProps {
  /** Of the document's comments. */
  count: number;
  /** Of these, those that lie under marked zones. */
  redactedCount: number;
  /** Of those that the panel lists; null while it lists all, or is closed. */
  shownCount: number | null;
  pageCount: number;
  /** Why a summary can't show the pages. */
  pagesRefusal: string | null;
  onExport(format: SummaryFormat, sortBy: SummarySort, choices: SummaryChoices): void;
  onClose(): void;
}

export function CommentSummaryDialog(props: CommentSummaryDialogProps) {
  const { count, redactedCount, shownCount, pageCount, pagesRefusal, onExport, onClose } = props;
  const [format, setFormat] = useState<SummaryFormat>('word');
  const [sortBy, setSortBy] = useState<SummarySort>('page');
  const [shownOnly, setShownOnly] = useState(false);
  const [choice, setChoice] = useState<PageChoice>({
    which: 'all',
    range: pageCount > 1 ? `1-${pageCount}` : '1',
    parity: 'all',
  });
  const [attachmentNames, setAttachmentNames] = useState(false);
  const [includeEmpty, setIncludeEmpty] = useState(false);
  const [sheets, setSheets] = useState(DEFAULT_SHEETS);

  const offer = { pageCount, current: 0, selected: [] };
  const { pages, refusal } = chosenPages(choice, offer);
  function make() {
    onExport(format, sortBy, {
      ...sheets,
      shownOnly: shownOnly && shownCount !== null,
      pages: choice.which === 'all' ? null : new Set(pages.map(page => page - 1)),
      attachmentNames,
      includeEmpty,
    });
    onClose();
  }

  return (
    <Dialog
      title={t('Résumé des commentaires')}
      size="medium"
      onClose={onClose}
      answer={{
        label: format === 'pdf' ? t('Créer') : t('Enregistrer…'),
        give: make,
        refusal: count > 0 ? refusal : t('Ce document ne contient aucun commentaire.'),
      }}
    >
      <p>
        {t('{count} commentaire(s) : page, type, auteur, date et contenu de chacun, dans un document à part.', {
          count,
        })}
      </p>
      <RedactedNote count={redactedCount} />
      <Row>
        <Field label={t('Trier')}>
          {/* The pages have their own order. */}
          <Select value={sortBy} options={translated(SUMMARY_SORTS)} disabled={format === 'pdf'} onChange={setSortBy} />
        </Field>
        <FieldGroup label={ts('Format', 'Format (du fichier)')}>
          <RadioGroup<SummaryFormat>
            label={ts('Format', 'Format (du fichier)')}
            value={format}
            options={[
              { value: 'word', label: t('Word (.docx)') },
              { value: 'text', label: t('Texte (.txt)') },
              { value: 'pdf', label: t('PDF avec les pages'), disabled: !!pagesRefusal, title: pagesRefusal ?? '' },
            ]}
            onChange={setFormat}
          />
        </FieldGroup>
      </Row>
      <Row>
        <FieldGroup label={t('Commentaires')}>
          <RadioGroup
            label={t('Commentaires')}
            value={shownOnly && shownCount !== null}
            options={[
              { value: false, label: t('tous') },
              shownCount === null
                ? {
                    value: true,
                    label: t('seulement ceux affichés (filtres du volet Commentaires)'),
                    title: t('Aucun filtre dans le volet Commentaires'),
                    disabled: true,
                  }
                : { value: true, label: t('seulement ceux affichés ({n})', { n: shownCount }) },
            ]}
            onChange={setShownOnly}
          />
        </FieldGroup>
        <FieldGroup label={t('Pages')}>
          <PageFields
            label={t('Pages')}
            offer={offer}
            value={choice}
            onChange={change => setChoice({ ...choice, ...change })}
            choices={{ all: t('toutes'), range: t('pages') }}
          />
        </FieldGroup>
      </Row>
      <Checkbox
        label={t('Nom du fichier après chaque commentaire « Fichier joint »')}
        checked={attachmentNames}
        onChange={setAttachmentNames}
      />
      {format === 'pdf' && (
        <Section icon="pages" title={t('PDF avec les pages')}>
          <SheetFields choices={sheets} onChange={change => setSheets({ ...sheets, ...change })} />
          <Checkbox
            label={t('Inclure les pages sans commentaires')}
            checked={includeEmpty}
            onChange={setIncludeEmpty}
          />
          <p className="hint">
            {sheets.layout === 'facing'
              ? t(
                  'Chaque page sur une feuille, ses commentaires sur la suivante : imprimées côte à côte, les flèches se prolongent. Le résumé s’ouvre dans un nouvel onglet : imprimez-le ou enregistrez-le.',
                )
              : t(
                  'Chaque page commentée à gauche, ses commentaires numérotés à droite (page par page). Le résumé s’ouvre dans un nouvel onglet : imprimez-le ou enregistrez-le.',
                )}
          </p>
        </Section>
      )}
    </Dialog>
  );
}

interface SheetFieldsProps {
  choices: SheetChoices;
  onChange(change: Partial<SheetChoices>): void;
}

function SheetFields({ choices, onChange }: SheetFieldsProps) {
  const { layout, sheet, fontSize, arrowColor, arrowOpacity } = choices;
  return (
    <>
      <Field label={t('Présentation')}>
        <Select value={layout} options={translated(SUMMARY_LAYOUTS)} onChange={layout => onChange({ layout })} />
      </Field>
      {layout !== 'numbered' && (
        <FieldGroup label={t('Flèches')}>
          <ColorInput
            aria-label={t('Couleur des flèches')}
            value={hexOf(arrowColor)}
            onChange={hex => onChange({ arrowColor: colorOfHex(hex) ?? arrowColor })}
          />
          <Select
            label={t('Opacité')}
            value={arrowOpacity}
            options={OPACITIES}
            onChange={arrowOpacity => onChange({ arrowOpacity })}
          />
        </FieldGroup>
      )}
      <Row>
        <Field label={t('Feuille')}>
          <Select value={sheet} options={translated(SUMMARY_SHEETS)} onChange={sheet => onChange({ sheet })} />
        </Field>
        <Field label={t('Caractères')}>
          <Select
            value={fontSize}
            options={translated(SUMMARY_FONT_SIZES)}
            onChange={fontSize => onChange({ fontSize })}
          />
        </Field>
      </Row>
    </>
  );
}
