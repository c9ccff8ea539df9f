import { useState } from 'react';
import type { CommentFont, CommentTextStyle } from '../../../../core/comments/annotation';
import { COMMENT_FONT_LABELS } from '../../../../core/comments/commentFormat';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { loadToolDefaults, patchToolDefaults, type ToolFormat } from '../../../state/comments/toolDefaults';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { Button } from '../../kit/controls/Button';
import { Checkbox, type Option, optionsOf, Row, Select } from '../../kit/controls/fields';
import { pointOptions, translated } from '../../kit/controls/listOptions';

const TOOL = 'freetext';
const SIZES = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24];

const ALIGNMENTS = optionsOf<NonNullable<CommentTextStyle['align']>>({
  left: t('à gauche'),
  center: t('centré'),
  right: t('à droite'),
  justify: t('justifié'),
});

const LINE_HEIGHTS: readonly Option<number | undefined>[] = [
  { value: undefined, label: t('interligne 1,2 (habituel)') },
  { value: 1, label: t('interligne simple') },
  { value: 1.15, label: t('interligne 1,15') },
  { value: 1.5, label: t('interligne 1,5') },
  { value: 2, label: t('interligne double') },
];

const UNDERLINES: readonly Option<CommentTextStyle['underlineStyle']>[] = [
  { value: undefined, label: t('trait simple') },
  { value: 'double', label: t('double') },
  { value: 'thick', label: t('épais') },
  { value: 'dotted', label: t('pointillé') },
  { value: 'dashed', label: t('tirets') },
];

/** With which look the next text boxes begin. */
export function TextBoxDefaults() {
  const [format, setFormat] = useState(() => loadToolDefaults(TOOL) ?? {});
  const { commentFont: font = { family: 'helvetica' }, fontSize = 12, textStyle: style = {}, textScript } = format;
  const [width, height] = format.textBoxSize ?? [];

  function change(changed: Partial<ToolFormat>) {
    patchToolDefaults(TOOL, changed);
    setFormat(loadToolDefaults(TOOL) ?? {});
  }
  const setFont = (part: Partial<CommentFont>) => change({ commentFont: compact({ ...font, ...part }) });
  const setStyle = (part: CommentTextStyle) => change({ textStyle: compact({ ...style, ...part }) });
  const script = (value: 'sup' | 'sub', label: string) => (
    <Checkbox
      label={label}
      checked={textScript === value}
      onChange={on => change({ textScript: on ? value : undefined })}
    />
  );

  return (
    <>
      <Row role="group" aria-label={t('Zones de texte : police')}>
        {t('Zones de texte : police')}
        <Select
          aria-label={t('Police des zones de texte')}
          value={font.family}
          options={translated(COMMENT_FONT_LABELS)}
          onChange={family => setFont({ family })}
        />
        <Select
          aria-label={t('Taille du texte des zones de texte')}
          value={fontSize}
          options={pointOptions(SIZES, fontSize)}
          onChange={fontSize => change({ fontSize })}
        />
        <Checkbox label={t('Gras')} checked={!!font.bold} onChange={bold => setFont({ bold: bold || undefined })} />
        <Checkbox
          label={t('Italique')}
          checked={!!font.italic}
          onChange={italic => setFont({ italic: italic || undefined })}
        />
        <Select
          aria-label={t('Alignement des zones de texte')}
          value={style.align ?? 'left'}
          options={ALIGNMENTS}
          onChange={align => setStyle({ align })}
        />
        <Select
          aria-label={t('Interligne des zones de texte')}
          value={style.lineHeight}
          options={LINE_HEIGHTS}
          onChange={lineHeight => setStyle({ lineHeight })}
        />
      </Row>
      <Row role="group" aria-label={t('Zones de texte : attributs')}>
        {t('Zones de texte : attributs')}
        <Checkbox
          label={t('Souligné')}
          checked={!!style.underline}
          onChange={underline => setStyle({ underline: underline || undefined })}
        />
        {style.underline && (
          <Select
            aria-label={t('Style du soulignement')}
            value={style.underlineStyle}
            options={UNDERLINES}
            onChange={underlineStyle => setStyle({ underlineStyle })}
          />
        )}
        <Checkbox
          label={t('Barré')}
          checked={!!style.strike}
          onChange={strike => setStyle({ strike: strike || undefined })}
        />
        {script('sup', t('Exposant'))}
        {script('sub', t('Indice'))}
      </Row>
      {width !== undefined && height !== undefined && (
        <Row>
          <span className="hint">
            {t('Taille des nouvelles zones de texte : {size} (dernière zone tracée au glisser).', {
              size: formatMeasure([width, height], 'pt'),
            })}
          </span>
          <Button onClick={() => change({ textBoxSize: undefined })}>{t('Taille automatique')}</Button>
        </Row>
      )}
    </>
  );
}
