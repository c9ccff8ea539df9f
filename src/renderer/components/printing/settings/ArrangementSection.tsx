/*
 * Renders the section of the print dialog in which the layout is chosen, with just the fields that
 * this layout uses. ArrangementSection looks at settings.layout and passes its props on to
 * SingleFields, BookletFields or GridFields. These components keep no state of their own: controls
 * read the settings, directly or through settingFields, and edits go back through change, which
 * takes the changed fields alone. Hints below the fields are worked out anew from the settings at
 * each render.
 */
import { bookletBinding, nestsSheets } from '../../../../core/printing/settings/layoutFrom';
import { LAYOUT_MODELS } from '../../../../core/printing/settings/layoutModels';
import { BOUNDS, PAGES_PER_SHEET, type PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { MARGIN } from '../../../../core/printing/sheetFormats';
import { t, ts } from '../../../i18n';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { Checkbox, Field, optionsOf, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { Section } from '../../kit/dialogs/Section';
import { foldingHint } from './foldingHint';
import { Pairs } from './Pairs';
import { PercentField } from './PercentField';
import { CustomSheet, SheetList } from './SheetFields';
import { type SettingsProps, settingFields } from './settingFields';

/**
 * The keys are the values of settings.layout, and ArrangementSection has one branch for each. The
 * labels are translated once, when the module loads, and not at each render; the same holds for
 * the lists below.
 */
const LAYOUTS = optionsOf({
  single: t('Une page par feuille'),
  nup: t('Plusieurs pages par feuille (dans l’ordre)'),
  booklet: t('Livret (feuilles pliées)'),
  repeat: t('Répétition (même page sur toute la feuille : cartes, étiquettes)'),
  cutStack: t('Piles coupées (feuilles empilées puis coupées)'),
});
/**
 * Entry 0 is the prompt, so the models start at 1 and the handler subtracts 1: value 3 applies
 * LAYOUT_MODELS[2]. The prompt itself leads to index -1, which finds nothing and results in an
 * empty change. The list is always shown with value 0, because a model is applied once and not
 * remembered as a setting.
 */
const MODELS = [t('Modèle de disposition…'), ...LAYOUT_MODELS.map(({ label }) => t(label))].map((label, value) => ({
  value,
  label,
}));
/**
 * The key decides which fields SingleFields shows: 'fit' and 'shrink' add the direction of the
 * sheets and the margins, 'poster' adds the enlargement, the overlap and the marks.
 */
const SCALINGS = optionsOf({
  actual: t('Taille réelle'),
  fit: t('Ajuster à la feuille'),
  shrink: t('Réduire les pages trop grandes'),
  poster: t('Affiche (agrandie sur plusieurs feuilles)'),
});
const SHEET_DIRECTIONS = optionsOf({
  auto: t('au mieux (rotation automatique)'),
  portrait: t('portrait'),
  landscape: t('paysage'),
});
/**
 * 0 is no number of pages: it stands for a free grid and brings up the fields for columns and
 * rows. The cast widens the fixed counts to number, so that 0 fits into the same list.
 */
const COUNTS = [
  ...PAGES_PER_SHEET.map(value => ({ value: value as number, label: String(value) })),
  { value: 0, label: t('grille au choix') },
];
/**
 * Each fold doubles the pages on a face: one fold gives 2, two give 4, three give 8. The literal
 * types keep other numbers out of the setting.
 */
const POSES = [
  { value: 2 as const, label: t('2 (plié une fois)') },
  { value: 4 as const, label: t('4 (plié deux fois, in-quarto)') },
  { value: 8 as const, label: t('8 (plié trois fois, in-octavo)') },
];
const BINDINGS = optionsOf({
  saddle: t('Piqûre à cheval (feuilles emboîtées)'),
  perfect: t('Cahiers collés'),
});
const BOOKLET_PRINTS = optionsOf({
  duplex: t('recto verso'),
  duplexTumble: t('répétition basculée (verso tête en bas)'),
  turn: t('retiration (recto et verso côte à côte, retourner de gauche à droite)'),
  tumble: t('retiration basculée (recto en haut, verso en bas, retourner de haut en bas)'),
});
/**
 * 'simple' is the one mode that leaves the back empty; backsHint counts all others as two-sided.
 */
const REPEAT_MODES = optionsOf({
  simple: t('recto seul'),
  duplex: t('recto verso'),
  duplexTumble: t('recto verso tête-bêche (répétition basculée)'),
  turn: t('retiration (recto à gauche, verso à droite, retourner de gauche à droite)'),
  tumble: t('retiration basculée (recto en haut, verso en bas, retourner de haut en bas)'),
});

interface ArrangementSectionProps extends SettingsProps {
  /** Sheets for each page of a poster; 0 when there is none. */
  posterSheets: number;
}

/** How many pages a sheet has, and in which order. */
export function ArrangementSection(props: ArrangementSectionProps) {
  const { settings, change } = props;
  const { choice, tick } = settingFields(props);
  const { layout, perSheet } = settings;
  // An empty string is falsy, so no paragraph is rendered when there is nothing to tell.
  const hint = backsHint(settings);
  // One element for two branches, 'nup' and 'cutStack', which are never rendered together.
  // Repetition and booklet have no such box, since their own lists of print modes already say
  // whether and how the back is printed.
  const duplex = <Checkbox label={t('Recto verso')} {...tick('duplex')} />;
  return (
    <Section icon="layout" title={t('Disposition')}>
      <Select aria-label={t('Disposition')} {...choice('layout')} options={LAYOUTS} />
      <Select
        aria-label={t('Modèle de disposition')}
        title={t(
          'Applique d’un coup la disposition, la reliure, l’ordre d’impression et l’ordre des faces d’un modèle',
        )}
        value={0}
        options={MODELS}
        onChange={model => change(LAYOUT_MODELS[model - 1]?.settings ?? {})}
      />
      {layout === 'single' && <SingleFields {...props} />}
      {layout === 'nup' && (
        <Pairs>
          <Field label={t('Pages par feuille')}>
            <Select {...choice('perSheet')} options={COUNTS} />
          </Field>
          {duplex}
          {perSheet === 0 && <GridFields {...props} />}
        </Pairs>
      )}
      {layout === 'booklet' && <BookletFields {...props} />}
      {layout === 'repeat' && (
        <>
          <Pairs>
            <GridFields {...props} />
          </Pairs>
          <Field label={t('Faces')}>
            <Select
              title={t('Recto verso : pages prises deux par deux (recto, verso).')}
              {...choice('repeatMode')}
              options={REPEAT_MODES}
            />
          </Field>
        </>
      )}
      {layout === 'cutStack' && (
        <Pairs>
          <GridFields {...props} />
          {duplex}
        </Pairs>
      )}
      {hint && <p className="hint">{hint}</p>}
    </Section>
  );
}

/** What the printer has to do. A booklet says it itself. */
function backsHint({ layout, duplex, repeatMode }: PrintLayoutSettings) {
  // Comes first because its advice differs: here two-sided sheets make sense for cutting, and
  // otherwise the box should be cleared and the printer alone set to two-sided.
  if (layout === 'nup' && duplex)
    return t(
      'Pour des feuilles à couper : chaque page du verso se trouve derrière une page du recto. Sinon, décochez cette case et réglez seulement l’imprimante en recto verso.',
    );
  // The condition asks each layout for its own setting. Cut stacks look at duplex and ignore
  // repeatMode, while a repetition looks at repeatMode and ignores duplex. For example, 'repeat'
  // with 'turn' gives the hint, and 'cutStack' without duplex falls through to the empty string,
  // as do single pages and booklets.
  if (layout === 'cutStack' ? duplex : layout === 'repeat' && repeatMode !== 'simple')
    return t('Réglez aussi l’imprimante en recto verso.');
  return '';
}

function SingleFields(props: ArrangementSectionProps) {
  const { settings, posterSheets } = props;
  const { choice, number, length, tick } = settingFields(props);
  // At 'actual' neither the list of sheets nor the custom size is shown; any other scaling needs a
  // sheet to fit the page to.
  const { scaling } = settings;
  return (
    <>
      <Pairs>
        <Field label={t('Taille')}>
          <Select {...choice('scaling')} options={SCALINGS} />
        </Field>
        {scaling !== 'actual' && <SheetList {...props} />}
      </Pairs>
      {scaling !== 'actual' && <CustomSheet {...props} />}
      {(scaling === 'fit' || scaling === 'shrink') && (
        <Pairs>
          <Field label={t('Sens des feuilles')}>
            <Select
              title={t('Au mieux : chaque feuille prend le sens de sa page (rotation automatique).')}
              {...choice('sheetOrientation')}
              options={SHEET_DIRECTIONS}
            />
          </Field>
          <Checkbox
            label={t('Sans marge')}
            title={t(
              'La page occupe toute la feuille, pour les imprimantes qui impriment sans marge. Sinon : marge de {length}.',
              { length: formatMeasure(MARGIN, 'pt') },
            )}
            {...tick('noMargins')}
          />
        </Pairs>
      )}
      {scaling === 'poster' && (
        <>
          <Pairs>
            <Field label={t('Agrandissement')}>
              <PercentField
                title={t('Moins de 100 % : un grand plan tient sur quelques petites feuilles.')}
                {...number('posterScale')}
              />
            </Field>
            <Field label={t('Recouvrement')}>
              <LengthInput
                title={t('Les feuilles voisines se recouvrent de cette largeur, pour coller les morceaux.')}
                {...length('posterOverlap')}
              />
            </Field>
          </Pairs>
          <Checkbox label={t('Repères de collage et numéros')} {...tick('posterMarks')} />
          {posterSheets > 0 && <p className="hint">{t('{count} feuille(s) par page.', { count: posterSheets })}</p>}
        </>
      )}
    </>
  );
}

/**
 * Two fields depend on the binding. The number of sheets in a signature is asked for perfect
 * binding only, and the creep only where nestsSheets finds sheets that lie inside one another. The
 * advice on folding is rendered here, which is why backsHint stays silent for booklets.
 */
function BookletFields(props: SettingsProps) {
  const { settings, change } = props;
  const { choice, length } = settingFields(props);
  // The values in effect, taken from whichever pair of settings applies to the number of folds.
  // The controls show these and not the raw settings.
  const { binding, sheetsPerSignature } = bookletBinding(settings);
  // Sheets folded once and sheets folded more often keep separate settings. With 2 poses an edit
  // goes to binding and sheetsPerSignature, with 4 or 8 to foldBinding and foldSheets, so an edit
  // of one pair leaves the other alone. bookletBinding has to read by the same split, or the
  // controls would not show what was just entered. The bounds of foldSheets limit the number in
  // both cases.
  const isFoldedOnce = settings.poses === 2;
  return (
    <>
      <Pairs>
        <Field label={t('Pages par face')}>
          <Select
            title={t('Nombre de pages sur chaque face de la feuille : la feuille est pliée une, deux ou trois fois.')}
            {...choice('poses')}
            options={POSES}
          />
        </Field>
        <Field label={t('Reliure')}>
          <Select
            value={binding}
            options={BINDINGS}
            onChange={binding => change(isFoldedOnce ? { binding } : { foldBinding: binding })}
          />
        </Field>
      </Pairs>
      <Pairs>
        {binding === 'perfect' && (
          <Field label={t('Feuilles par cahier')}>
            <NumberField
              title={t(
                'Feuilles pliées emboîtées dans chaque cahier ; les cahiers sont ensuite rassemblés dans l’ordre, puis collés.',
              )}
              {...BOUNDS.foldSheets}
              value={sheetsPerSignature}
              onChange={count => change(isFoldedOnce ? { sheetsPerSignature: count } : { foldSheets: count })}
            />
          </Field>
        )}
        {nestsSheets(settings) && (
          <Field label={ts('Retrait', 'Retrait (pages d’un livret, vers le pli)')}>
            <LengthInput
              title={t(
                "Les feuilles intérieures d'un livret épais dépassent une fois pliées : leurs pages sont rapprochées du pli, de 0 (feuille extérieure) à cette valeur (feuille du milieu).",
              )}
              {...length('creep')}
            />
          </Field>
        )}
      </Pairs>
      <Field label={t('Ordre d’impression')}>
        <Select
          title={t(
            'Retiration : recto et verso du cahier sur une même face, imprimée des deux côtés de la feuille puis coupée en deux (deux cahiers par feuille).',
          )}
          {...choice('bookletPrint')}
          options={BOOKLET_PRINTS}
        />
      </Field>
      <p className="hint">{foldingHint(settings)}</p>
    </>
  );
}

/**
 * Returns bare fields without Pairs around them, so that the caller can put them in one group with
 * others, as 'nup' and 'cutStack' do with the box for two-sided sheets.
 */
function GridFields(props: SettingsProps) {
  const { number } = settingFields(props);
  return (
    <>
      <Field label={t('Colonnes')}>
        <NumberField {...number('columns')} />
      </Field>
      <Field label={t('Rangées')}>
        <NumberField {...number('rows')} />
      </Field>
    </>
  );
}
