/*
 * Draws the part of the print dialog that sets the sheet, its margins, the gutters, and the fit
 * and scale of the pages. It holds no state of its own: values come from settings, and edits go
 * back as partial settings through change, mostly by way of the props that settingFields builds.
 * The unit of length is the exception, as it is read from and written to the viewer's shared
 * state. Some fields give way to others depending on marginEdges and layout.
 */
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { setMeasureUnit } from '../../../state/viewer/viewAids';
import { Checkbox, Field, FieldGroup, optionsOf, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { Section } from '../../kit/dialogs/Section';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import { Pairs } from './Pairs';
import { CustomSheet, SheetList } from './SheetFields';
import { type SettingsProps, settingFields } from './settingFields';

/**
 * The labels of these lists are translated once, as the module loads, and not on each render.
 */
const ORIENTATIONS = optionsOf({ auto: t('au mieux'), portrait: t('portrait'), landscape: t('paysage') });
const UNITS = optionsOf({ cm: t('centimètres'), mm: t('millimètres'), in: t('pouces'), pt: t('points') });
const FITS = optionsOf({ fit: t('ajustées à leur case'), actual: t('à leur taille réelle (100 %)') });
/**
 * Each key is the name of a setting, and "as const" keeps it a literal type, which length(key)
 * needs. The order here is the order of the fields on screen.
 */
const EDGES = [
  { key: 'marginTop', label: t('Haut') },
  { key: 'marginBottom', label: t('Bas') },
  { key: 'marginLeft', label: t('Gauche') },
  { key: 'marginRight', label: t('Droite') },
] as const;

/** The sheet that holds several pages, and the room around them. */
export function SheetSection(props: SettingsProps) {
  const { settings, change } = props;
  // Each of these returns the value and the handler for one setting, to be spread into a control,
  // so that a field needs only its key.
  const { choice, length, tick } = settingFields(props);
  // A change of unit goes through setMeasureUnit and not through change: it alters how lengths are
  // shown and leaves the stored millimetres alone.
  const unit = useMeasureUnit();
  // marginEdges picks between one margin field and four, and the 'booklet' layout swaps the pair
  // of gutters for bookletGutter. The fields not shown keep their values in the settings, so they
  // come back when the choice is undone.
  const { margin, marginEdges, layout } = settings;
  return (
    <Section icon="page" title={t('Feuille')}>
      <Row className="sheet-row">
        <SheetList {...props} />
        <Field label={t('Orientation')}>
          <Select {...choice('orientation')} options={ORIENTATIONS} />
        </Field>
        <Field label={t('Unité')}>
          <Select
            title={t(
              'Unité des longueurs (marges, gouttières, formats) : la même que celle des règles et des autres boîtes.',
            )}
            value={unit}
            options={UNITS}
            onChange={setMeasureUnit}
          />
        </Field>
      </Row>
      <CustomSheet {...props} />
      <Row>
        {marginEdges ? (
          EDGES.map(({ key, label }) => (
            <Field key={key} label={label}>
              <LengthInput aria-label={t('Marge : {label}', { label })} {...length(key)} />
            </Field>
          ))
        ) : (
          <Field label={t('Marges')}>
            <LengthInput {...length('margin')} />
          </Field>
        )}
      </Row>
      <Checkbox
        label={t('Une marge par bord')}
        title={t('Une marge différente pour chaque bord de la feuille (haut, bas, gauche, droite)')}
        checked={marginEdges}
        onChange={isOn => change(isOn ? edgesFrom(margin) : { marginEdges: false })}
      />
      <Pairs>
        {layout === 'booklet' ? (
          <Field label={t('Gouttière verticale')}>
            <LengthInput
              title={t(
                'Blanc entre les colonnes de pages, de part et d’autre des plis verticaux (0 : les pages se touchent au pli)',
              )}
              {...length('bookletGutter')}
            />
          </Field>
        ) : (
          <FieldGroup label={t('Gouttières')}>
            <LengthPair {...props} x="gutterX" y="gutterY" titles={[t('Entre colonnes'), t('Entre rangées')]} />
          </FieldGroup>
        )}
        <FieldGroup
          label={t('Gouttière de planche')}
          title={t('Blanc ajouté au milieu de la feuille, entre ses deux moitiés (planche à couper ou à plier)')}
        >
          <LengthPair
            {...props}
            x="sheetGutterX"
            y="sheetGutterY"
            titles={[t('Au milieu, entre colonnes'), t('Au milieu, entre rangées')]}
          />
        </FieldGroup>
        <Field label={t('Pages')}>
          <Select {...choice('fit')} options={FITS} />
        </Field>
        <FieldGroup
          label={t('Échelle horizontale / verticale')}
          title={t('Largeur et hauteur des pages, réglables séparément (100 / 100 : sans déformation)')}
        >
          <ScaleField {...props} name="ratioX" label={t('Échelle horizontale')} />/
          <ScaleField {...props} name="ratioY" label={t('Échelle verticale')} />%
        </FieldGroup>
      </Pairs>
      <Pairs>
        <Checkbox
          label={t('Rotation automatique')}
          title={t("Une page tourne d'un quart de tour quand elle tient mieux ainsi dans sa case.")}
          {...tick('autoRotate')}
        />
        <Checkbox label={t('Cadre')} {...tick('borders')} />
        <Checkbox
          label={t('Fonds perdus du document')}
          title={t(
            'Chaque page est posée par son format fini (TrimBox) ; ses fonds perdus (BleedBox) sont imprimés autour, jusqu’au milieu des gouttières. Page sans ces zones : posée entière.',
          )}
          {...tick('bleed')}
        />
        <Checkbox
          label={t('Feuille à la taille des pages')}
          title={t(
            'La feuille prend la taille du bloc de pages (à leur taille réelle) et des marges : pour une imprimante à rouleau ou un imprimeur.',
          )}
          {...tick('autoSheet')}
        />
      </Pairs>
    </Section>
  );
}

/**
 * Starts the four edges from the common margin, so ticking the box does not move the pages: a
 * margin of 10 gives 10 on each edge. Unticking only resets marginEdges, so the common margin
 * returns with its former value. Ticking again overwrites whatever the edges held before.
 */
const edgesFrom = (margin: number): Partial<PrintLayoutSettings> => ({
  marginEdges: true,
  marginTop: margin,
  marginRight: margin,
  marginBottom: margin,
  marginLeft: margin,
});

/**
 * Two related lengths side by side under one label, used for the gutters between cells and for the
 * one in the middle of the sheet.
 */
interface LengthPairProps extends SettingsProps {
  /**
   * The gap between columns, which is a horizontal distance; y is the gap between rows.
   */
  x: 'gutterX' | 'sheetGutterX';
  y: 'gutterY' | 'sheetGutterY';
  /**
   * First the text for x, then the one for y. Each serves as tooltip and as accessible name, since
   * the visible label names the pair and not its fields.
   */
  titles: readonly [string, string];
}

/**
 * Once the keys and titles are taken out, props holds just settings and change, which is what
 * settingFields expects.
 */
function LengthPair({ x, y, titles: [across, down], ...props }: LengthPairProps) {
  const { length } = settingFields(props);
  return (
    <>
      <LengthInput aria-label={across} title={across} suffix={false} {...length(x)} />/
      <LengthInput aria-label={down} title={down} {...length(y)} />
    </>
  );
}

/**
 * One of the two page scales, in percent. The slash and the percent sign around the fields are
 * written by the section.
 */
interface ScaleFieldProps extends SettingsProps {
  name: 'ratioX' | 'ratioY';
  label: string;
}

/** An empty field stands for 100 %, not for the least. */
function ScaleField({ name, label, ...props }: ScaleFieldProps) {
  // Taken apart instead of spread, because the handler is wrapped: a figure is clamped between min
  // and max before it is passed on, so one above max is stored as max. A 0 is falsy like an empty
  // field and gives 100, not min.
  const { value, min, max, onChange } = settingFields(props).number(name);
  return (
    <NumberField
      aria-label={label}
      value={value}
      aria-valuemin={min}
      aria-valuemax={max}
      decimals={2}
      onChange={scale => onChange(scale ? clamp(scale, min, max) : 100)}
    />
  );
}
