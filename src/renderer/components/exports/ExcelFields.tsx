/*
 * Draws the fields of an Excel export without keeping any state. A change is reported as a part of
 * the settings, which the caller has to merge and pass back; the list of further PDFs is the
 * caller's too and is replaced as a whole. The choice of sheets is worked out from two booleans
 * and decides which checkboxes appear below it.
 */
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import type { OfficeExportSettings } from '../../state/exports/officeExport';
import { Button } from '../kit/controls/Button';
import { Checkbox, RadioGroup, Row } from '../kit/controls/fields';

interface ExcelFieldsProps {
  settings: OfficeExportSettings;
  onChange(change: Partial<OfficeExportSettings>): void;
  /** Of the document. Without one, only settings are chosen. */
  pageCount: number | undefined;
  others: readonly DocumentFile[];
  /**
   * Gets the whole new list, not only what was added; an empty one removes them.
   */
  onOthers(others: readonly DocumentFile[]): void;
  pickPdfs(): Promise<readonly DocumentFile[]>;
}

/**
 * The two settings sheetPerTable and sheetPerPage as one choice for the radio buttons.
 */
type Sheets = 'page' | 'one' | 'table';

export function ExcelFields({ settings, onChange, pageCount, others, onOthers, pickPdfs }: ExcelFieldsProps) {
  const { sheetPerPage, sheetPerTable, tablesOnly, images, graphics, fills, oneSheet } = settings;
  // sheetPerTable is asked first. With both set the choice is 'table', so sheetPerPage can stay
  // true behind it without showing.
  const sheets: Sheets = sheetPerTable ? 'table' : sheetPerPage ? 'page' : 'one';
  // The way back: 'page' sends sheetPerTable false and sheetPerPage true, 'one' sends both as
  // false. 'table' sends only sheetPerTable, since spreading false adds nothing, and sheetPerPage
  // keeps its earlier value.
  const chooseSheets = (sheets: Sheets) =>
    onChange({ sheetPerTable: sheets === 'table', ...(sheets !== 'table' && { sheetPerPage: sheets === 'page' }) });

  // Leaves out files whose name is in the list already: with a.pdf there, picking a.pdf and b.pdf
  // adds b.pdf alone. An empty choice gives the same files again.
  async function addPdfs() {
    const picked = await pickPdfs();
    onOthers([...others, ...picked.filter(({ name }) => !others.some(other => other.name === name))]);
  }

  // A box that disappears keeps its setting: tablesOnly stays ticked while 'table' is chosen and
  // shows again afterwards. Images are offered only where running text is kept, and drawn graphics
  // only under images. The single sheet for several PDFs needs 'one', and either further files or
  // no document at all. A pageCount of 0 gives the label without a number but still the button for
  // adding files, as only undefined means that there is no document.
  return (
    <>
      <p className="hint">
        {t(
          'Le texte de chaque page est rangé en lignes et en colonnes ; les tableaux sont reconstitués et les nombres (« 1 234,56 », « 12 % », « 3,5 € ») deviennent de vrais nombres. Les images peuvent être posées dans les feuilles.',
        )}
      </p>
      <RadioGroup
        label={t('Feuilles')}
        value={sheets}
        options={[
          {
            value: 'page',
            label: pageCount ? t('Une feuille par page ({pageCount})', { pageCount }) : t('Une feuille par page'),
          },
          { value: 'one', label: t('Tout sur une seule feuille') },
          {
            value: 'table',
            label: t('Une feuille par tableau'),
            title: t(
              'Chaque tableau trouvé dans le document sur sa feuille ; une feuille « Présentation » les liste (page, taille, première ligne).',
            ),
          },
        ]}
        onChange={chooseSheets}
      />
      {sheets !== 'table' && (
        <Checkbox
          label={t('Tableaux seulement (sans le texte courant)')}
          title={t('Seules les lignes des tableaux sont reprises : titres et paragraphes sont laissés de côté.')}
          checked={tablesOnly}
          onChange={tablesOnly => onChange({ tablesOnly })}
        />
      )}
      {sheets !== 'table' && !tablesOnly && (
        <>
          <Checkbox
            label={t('Images et graphiques des pages')}
            title={t('Logos, photos et graphiques des pages posés dans la feuille, à hauteur de leur ligne.')}
            checked={images}
            onChange={images => onChange({ images })}
          />
          {images && (
            <div className="choice-details">
              <Checkbox
                label={t('Graphiques dessinés (vectoriels) en image')}
                title={t(
                  'Histogrammes, camemberts, courbes et schémas tracés dans le PDF : repris en image, avec leurs étiquettes (qui ne sont pas recopiées dans les cellules).',
                )}
                checked={graphics}
                onChange={graphics => onChange({ graphics })}
              />
            </div>
          )}
        </>
      )}
      <Checkbox
        label={t('Couleur de fond des cellules')}
        title={t(
          'Les fonds colorés de la page (bandeaux, lignes de tableau en couleur) deviennent la couleur de fond des cellules qu’ils contiennent.',
        )}
        checked={fills}
        onChange={fills => onChange({ fills })}
      />
      {pageCount !== undefined && (
        <Row>
          <Button onClick={addPdfs}>{t('Ajouter d’autres PDF…')}</Button>
          {others.length > 0 && (
            <>
              <span className="hint">
                {t('+ {length} PDF dans le même classeur : {join}', {
                  length: others.length,
                  join: others.map(({ name }) => name).join(', '),
                })}
              </span>
              <Button kind="plain" onClick={() => onOthers([])}>
                {t('Retirer')}
              </Button>
            </>
          )}
        </Row>
      )}
      {sheets === 'one' && (others.length > 0 || pageCount === undefined) && (
        <Checkbox
          label={t('Une seule feuille pour tous les PDF')}
          title={t(
            'Tous les PDF sur la même feuille, l’un sous l’autre, chacun sous une ligne à son nom (sinon une feuille par PDF).',
          )}
          checked={oneSheet}
          onChange={oneSheet => onChange({ oneSheet })}
        />
      )}
    </>
  );
}
