import {
  CALLOUT_FRAME_LABELS,
  CALLOUT_TIP_LABELS,
  COMMENT_FONT_LABELS,
  type CommentFormat,
  LINE_ENDING_LABELS,
  NOTE_ICON_LABELS,
} from '../../../core/comments/commentFormat';
import { t } from '../../i18n';
import type { IconName } from '../../icons/Icon';
import { Checkbox } from '../kit/controls/fields';
import { pointOptions, translated } from '../kit/controls/listOptions';
import { RibbonButton } from '../ribbon/RibbonButton';
import { ALIGNMENTS, ListField, lineSpacings } from './formatControls';

export interface Formatting {
  /** Of the selected comment, or else the tool. */
  kind: string;
  format: CommentFormat;
  isSelected: boolean;
  change(change: Partial<CommentFormat>): void;
}

const FONT_SIZES = [9, 10, 12, 14, 18, 24, 32];

/** What only some kinds of comments have. */
export function KindFormat(props: Formatting & { fontSize: number }) {
  const { kind, format, change } = props;
  switch (kind) {
    case 'note':
      return (
        <ListField
          caption={t('Icône')}
          title={t('Icône de la note')}
          value={format.noteIcon ?? 'Note'}
          options={translated(NOTE_ICON_LABELS)}
          onChange={noteIcon => change({ noteIcon })}
        />
      );
    case 'callout':
      return <CalloutFormat {...props} />;
    case 'line':
    case 'arrow':
      return <LineFormat {...props} />;
    case 'rectangle':
    case 'ellipse':
      return (
        <ListField<0 | 1 | 2>
          caption={t('Bord')}
          title={t('Bord du rectangle ou de l’ellipse : trait plein ou nuage (festons 1 ou 2)')}
          value={format.cloudBorder ?? 0}
          options={[
            { value: 0, label: t('plein') },
            { value: 1, label: t('nuage 1') },
            { value: 2, label: t('nuage 2') },
          ]}
          onChange={cloudBorder => change({ cloudBorder })}
        />
      );
    case 'cloud':
      return (
        <ListField<1 | 2>
          caption={t('Nuage')}
          title={t('Taille des festons du nuage')}
          value={format.intensity ?? 1}
          options={([1, 2] as const).map(value => ({ value, label: String(value) }))}
          onChange={intensity => change({ intensity })}
        />
      );
    default:
      return <TextBoxFormat {...props} />;
  }
}

const CalloutFormat = ({ format, change }: Formatting) => (
  <>
    <ListField
      caption={t('Pointe')}
      title={t('Pointe du trait de la légende')}
      value={format.calloutTip ?? 'openArrow'}
      options={translated(CALLOUT_TIP_LABELS)}
      onChange={calloutTip => change({ calloutTip })}
    />
    <ListField
      caption={t('Cadre')}
      title={t('Cadre du texte de la légende')}
      value={format.calloutFrame ?? 'solid'}
      options={translated(CALLOUT_FRAME_LABELS)}
      onChange={calloutFrame => change({ calloutFrame })}
    />
    <Checkbox
      label={t('Coude')}
      title={t('Trait coudé : un segment horizontal part du cadre')}
      checked={!!format.calloutKnee}
      onChange={calloutKnee => change({ calloutKnee })}
    />
  </>
);

const LineFormat = ({ kind, format, change }: Formatting) => (
  <>
    <ListField
      caption={t('Début')}
      title={t('Bout au départ du trait')}
      value={format.lineStart ?? 'none'}
      options={translated(LINE_ENDING_LABELS)}
      onChange={lineStart => change({ lineStart })}
    />
    <ListField
      caption={t('Fin')}
      title={t('Bout à l’arrivée du trait')}
      value={format.lineEnd ?? (kind === 'arrow' ? 'openArrow' : 'none')}
      options={translated(LINE_ENDING_LABELS)}
      onChange={lineEnd => change({ lineEnd })}
    />
  </>
);

function TextBoxFormat({ kind, format, fontSize, change }: Formatting & { fontSize: number }) {
  const { commentFont: font = { family: 'helvetica', bold: false, italic: false }, textStyle: style = {} } = format;
  const disabled = kind !== 'freetext';
  const setFont = (part: Partial<typeof font>) => change({ commentFont: { ...font, ...part } });
  const setStyle = (part: typeof style) => change({ textStyle: { ...style, ...part } });
  const toggle = (icon: IconName, label: string, on: boolean | undefined, set: (on: boolean) => void) => (
    <RibbonButton iconOnly icon={icon} label={label} disabled={disabled} pressed={!!on} onClick={() => set(!on)} />
  );

  return (
    <>
      <ListField
        caption={t('Texte')}
        title={t('Taille du texte des zones de texte et des légendes')}
        disabled={disabled}
        value={fontSize}
        options={pointOptions(FONT_SIZES, fontSize)}
        onChange={fontSize => change({ fontSize })}
      />
      <ListField
        name={t('Police')}
        title={t('Police des zones de texte et des légendes')}
        disabled={disabled}
        value={font.family}
        options={translated(COMMENT_FONT_LABELS)}
        onChange={family => setFont({ family })}
      />
      <span>
        {toggle('bold', t('Gras (zones de texte et légendes)'), font.bold, bold => setFont({ bold }))}
        {toggle('italic', t('Italique (zones de texte et légendes)'), font.italic, italic => setFont({ italic }))}
        {toggle('textUnderline', t('Souligné (zones de texte et légendes)'), style.underline, underline =>
          setStyle({ underline }),
        )}
        {toggle('textStrike', t('Barré (zones de texte et légendes)'), style.strike, strike => setStyle({ strike }))}
      </span>
      <ListField
        name={t('Alignement du texte')}
        title={t('Alignement du texte (zones de texte et légendes)')}
        disabled={disabled}
        value={style.align ?? 'left'}
        options={ALIGNMENTS}
        onChange={align => setStyle({ align })}
      />
      <ListField
        name={t('Interligne')}
        title={t('Interligne des zones de texte et des légendes (multiple de la taille du texte)')}
        disabled={disabled}
        value={style.lineHeight}
        options={lineSpacings()}
        onChange={lineHeight => setStyle({ lineHeight })}
      />
    </>
  );
}
