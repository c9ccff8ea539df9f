import { DASH_LABELS, defaultFill, FILL_KINDS, FILLS } from '../../../core/comments/commentFormat';
import { colorOfHex, hexOf, type Rgb, sameColor } from '../../../core/geometry/color';
import { t, ts } from '../../i18n';
import { ColorInput } from '../kit/controls/ColorInput';
import { pointOptions, translated } from '../kit/controls/listOptions';
import { RibbonGroup } from '../ribbon/RibbonPanel';
import { type Formatting, KindFormat } from './CommentKindFormat';
import { useInputs } from './controls';
import { FormatRows, ListField, Swatches } from './formatControls';

const WIDTHS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
const OPACITIES = [100, 90, 75, 60, 50, 40, 25, 10];
// The word also names a unit of length.
const DASHES = translated(DASH_LABELS).map(dash =>
  dash.value === 'dot' ? { ...dash, label: ts('Points', 'Points (trait)') } : dash,
);
const LINE_TOOLS = ['rectangle', 'ellipse', 'line', 'arrow', 'ink', 'polygon', 'cloud', 'polyline', 'callout'];

/** The look of the selected comments; without any, of the next ones. */
export const commentFormat = (
  <RibbonGroup key="commentFormat" label={t('Mise en forme')} icon="properties">
    <CommentFormat />
  </RibbonGroup>
);

function CommentFormat() {
  const { hasDoc, settings, selectedComment: selected, formatRefusal, changeSettings: change } = useInputs();
  const format = selected ?? settings;
  const kind = selected?.kind ?? settings.tool;
  const formatting = { kind, format, change, isSelected: !!selected };
  const hasLine = selected ? selected.width !== undefined : LINE_TOOLS.includes(kind);
  const width = format.width ?? settings.width;

  return (
    <FormatRows hasDoc={hasDoc} refusal={formatRefusal}>
      <Swatches
        label={t('Couleur')}
        otherLabel={selected ? t('Autre couleur… (commentaire sélectionné)') : t('Autre couleur…')}
        titleOf={name => (selected ? t('{name} (commentaire sélectionné)', { name }) : name)}
        value={format.color}
        onChange={color => change({ color })}
      />
      <div>
        <ListField
          caption={t('Épaisseur')}
          title={t('Épaisseur du trait (formes, crayon, cadre des légendes)')}
          disabled={!hasLine}
          value={width}
          options={pointOptions(WIDTHS, width)}
          onChange={width => change({ width })}
        />
        {kind === 'freetext' ? (
          <BorderField {...formatting} />
        ) : (
          <ListField
            caption={t('Trait')}
            title={t('Style du trait (formes, lignes, crayon, polygones, nuages, cadre des légendes)')}
            disabled={!hasLine}
            value={format.dash ?? 'solid'}
            options={DASHES}
            onChange={dash => change({ dash })}
          />
        )}
        <FillField {...formatting} />
        <OpacityField {...formatting} />
      </div>
      <div>
        <KindFormat {...formatting} fontSize={format.fontSize ?? settings.fontSize} />
      </div>
    </FormatRows>
  );
}

/** The width of a border, and "d" for dashes. */
const BORDERS = [
  { value: 'none', label: t('Aucune') },
  { value: '1', label: t('Fine') },
  { value: '2', label: t('Moyenne') },
  { value: '3', label: t('Épaisse') },
  { value: '1d', label: t('Pointillés') },
];

const BorderField = ({ format: { textBorder, color }, change }: Formatting) => (
  <ListField
    caption={t('Bordure')}
    title={t('Bordure des zones de texte')}
    value={textBorder ? `${textBorder.width}${textBorder.dash ? 'd' : ''}` : 'none'}
    options={BORDERS}
    onChange={value => {
      const width = Number.parseInt(value, 10);
      change({ textBorder: width ? { color, width, ...(value.endsWith('d') && { dash: 'dash' }) } : null });
    }}
  />
);

const CHOOSER = 'fond-autre-couleur';

function FillField({ kind, format, change }: Formatting) {
  const fill = format.fill === undefined ? defaultFill(kind) : format.fill;
  const named = fill && FILLS.find(({ color }) => sameColor(color, fill));
  const own = fill && !named && { value: fill, label: `rgb(${fill.map(part => Math.round(part * 255)).join(' ')})` };
  return (
    <>
      <ListField<Rgb | null | 'other'>
        caption={t('Fond')}
        title={t(
          'Remplissage des formes, zones de texte et légendes (sélectionné, sinon les prochains) : « Pas de couleur » les laisse transparentes',
        )}
        disabled={!FILL_KINDS.includes(kind)}
        value={named?.color ?? fill}
        options={[
          { value: null, label: t('Pas de couleur') },
          ...FILLS.map(({ name, color }) => ({ value: color, label: t(name) })),
          ...(own ? [own] : []),
          { value: 'other', label: t('Autre couleur…') },
        ]}
        onChange={fill => (fill === 'other' ? document.getElementById(CHOOSER)?.click() : change({ fill }))}
      />
      <ColorInput
        id={CHOOSER}
        tabIndex={-1}
        aria-label={t('Autre couleur de fond')}
        value={hexOf(fill ?? [1, 1, 1])}
        onChange={hex => change({ fill: colorOfHex(hex) })}
      />
    </>
  );
}

function OpacityField({ format: { opacity }, isSelected, change }: Formatting) {
  const percent = opacity === undefined ? undefined : Math.round(opacity * 100);
  const percents = new Set([...(isSelected ? [] : [undefined]), ...OPACITIES, percent]);
  return (
    <ListField
      caption={t('Opacité')}
      title={t('Opacité des commentaires (sélectionné, sinon les prochains)')}
      value={percent}
      options={[...percents].map(value => ({ value, label: value === undefined ? t('auto') : `${value} %` }))}
      onChange={value => change({ opacity: value && value / 100 })}
    />
  );
}
