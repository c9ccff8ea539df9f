import { DEFAULT_TEXT_STYLE, type TextStyle } from '../../../core/textStyle/textStyle';
import { t } from '../../i18n';
import { RibbonButton } from '../ribbon/RibbonButton';
import { MenuItem, RibbonMenuButton } from '../ribbon/RibbonMenu';
import { RibbonGroup } from '../ribbon/RibbonPanel';
import { useInputs } from './controls';
import { FontList, SizeField } from './fontFields';
import { ALIGNMENTS, FormatRows, ListField, lineSpacings, Swatches } from './formatControls';

const TEXT_SIZES = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48, 72];

const TOGGLES = [
  ['bold', 'bold', t('Gras')],
  ['italic', 'italic', t('Italique')],
  ['underline', 'textUnderline', t('Souligné')],
  ['strike', 'textStrike', t('Barré')],
] as const;

const ALIGN_ICONS = { left: 'alignLeft', center: 'alignCenter', right: 'alignRight', justify: 'alignJustify' } as const;

/** The style of added text, and of the page's own while it is being edited. */
export const textFormat = (
  <RibbonGroup key="textFormat" label={t('Police')} icon="addText">
    <TextFormat />
  </RibbonGroup>
);

function TextFormat() {
  const inputs = useInputs();
  const { hasDoc, settings, textStyle: style = DEFAULT_TEXT_STYLE, systemFonts = [] } = inputs;
  const { changeTextStyle, openFontDialog } = inputs;
  const change = (part: Partial<TextStyle>) => changeTextStyle?.(part);
  const pageText = settings.tool === 'editText';

  return (
    <FormatRows hasDoc={hasDoc}>
      <div>
        <FontList
          family={style.family}
          title={
            pageText
              ? t('Police du texte d’origine : polices standard du PDF')
              : t(
                  'Police du texte ajouté : polices standard du PDF, ou police installée sur ce poste (incorporée au PDF)',
                )
          }
          installed={systemFonts}
          onChange={family => change({ family })}
        />
        <SizeField size={style.size} sizes={TEXT_SIZES} onChange={size => change({ size })} />
        {!pageText && <DefaultStyleMenu style={style} />}
      </div>
      <div>
        <span>
          {TOGGLES.map(([key, icon, label]) => (
            <RibbonButton
              key={key}
              iconOnly
              icon={icon}
              label={label}
              pressed={!!style[key]}
              onClick={() => change({ [key]: !style[key] })}
            />
          ))}
        </span>
        {/* biome-ignore lint/a11y/useSemanticElements: it is no part of a form */}
        <span role="group" aria-label={t('Alignement')}>
          {ALIGNMENTS.filter(({ value }) => pageText || value !== 'justify').map(({ value, label }) => (
            <RibbonButton
              key={value}
              iconOnly
              icon={ALIGN_ICONS[value]}
              label={label}
              title={t('Aligner : {label}', { label })}
              pressed={value === (style.align ?? 'left')}
              onClick={() => change({ align: value })}
            />
          ))}
        </span>
        <ListField
          name={t('Interligne')}
          title={
            pageText
              ? t('Interligne du paragraphe d’origine (multiple de la taille du texte)')
              : t('Interligne du texte ajouté (multiple de la taille du texte)')
          }
          value={style.lineHeight}
          options={lineSpacings(pageText ? t('Interligne d’origine') : undefined)}
          onChange={lineHeight => change({ lineHeight })}
        />
        <RibbonButton
          iconOnly
          icon="addText"
          label={t('Police…')}
          title={t(
            'Police… : soulignement double ou pointillé, exposant, indice, contour, espacement des caractères, échelle',
          )}
          pressed={!!(style.script || style.outline || style.charSpacing) || (style.hScale ?? 100) !== 100}
          onClick={() => openFontDialog?.()}
        />
      </div>
      <Swatches
        label={t('Couleur du texte')}
        otherLabel={t('Autre couleur du texte…')}
        value={style.color}
        onChange={color => change({ color })}
      />
    </FormatRows>
  );
}

function DefaultStyleMenu({ style }: { style: TextStyle }) {
  const { textDefaultKept = false, keepTextDefault } = useInputs();
  return (
    <RibbonMenuButton
      iconOnly
      icon="settings"
      label={t('Style par défaut')}
      title={t('Style par défaut du texte ajouté (Machine à écrire), gardé pour les prochaines sessions')}
      pressed={textDefaultKept}
    >
      <MenuItem
        icon="checkbox"
        title={t('Les prochains textes ajoutés, même après avoir fermé Ostrel PDF, prennent ce style')}
        onClick={() => keepTextDefault?.(style)}
      >
        {t('Définir le style actuel par défaut')}
      </MenuItem>
      <MenuItem
        icon="dismiss"
        title={t('Revenir à Helvetica 12 noir pour les textes ajoutés')}
        disabled={!textDefaultKept}
        onClick={() => keepTextDefault?.(null)}
      >
        {t('Rétablir le style d’origine')}
      </MenuItem>
    </RibbonMenuButton>
  );
}
