import './RedactionStyleDialog.css';
import { useState } from 'react';
import type { Size } from '../../../../core/geometry/geometry';
import { zoneStyle, zoneText } from '../../../../core/redaction/coverStyle';
import type { RedactionLook, RedactionNote, RedactionStyle } from '../../../../core/redaction/zones';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { Checkbox, Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { shownDate } from '../../kit/shownDate';
import { Cover } from '../Cover';
import { type CodeFiles, CodeSets } from './CodeSets';
import { type CoverLook, LookFields } from './LookFields';

const ALIGNMENTS = optionsOf<RedactionStyle['align']>({
  left: t('À gauche'),
  center: t('Centré'),
  right: t('À droite'),
});

/** A redaction zone with what is its own. */
export interface StyledZone {
  text: string;
  note: RedactionNote;
  look: RedactionLook;
}

interface RedactionStyleDialogProps extends CodeFiles {
  /** Of the whole document. */
  style: RedactionStyle;
  /** The selected one, with its size as the user sees it. */
  zone: (StyledZone & { size: Size }) | null;
  onApply(style: RedactionStyle, zone: StyledZone | null): void;
  onClose(): void;
}

/** Of a zone over a few words. */
const USUAL_SIZE: Size = { width: 220, height: 24 };
const PREVIEW_SCALE = 1.75;

export function RedactionStyleDialog(props: RedactionStyleDialogProps) {
  const { zone: before, onApply, onClose, onImport, onExport } = props;
  const [style, setStyle] = useState(props.style);
  const [zone, setZone] = useState<StyledZone | null>(before);
  const [hasOwnLook, setHasOwnLook] = useState(!!before?.look);
  const [look, setLook] = useState<CoverLook>(() => zoneStyle(props.style, before?.look));
  const changeStyle = (fields: Partial<RedactionStyle>) => setStyle(compact({ ...style, ...fields }));

  /** With Helvetica too: the zone keeps it when the others get another font. */
  const { fill, textColor, size, font = { family: 'helvetica' as const } } = look;
  const ownLook: RedactionLook = hasOwnLook ? { ...before?.look, fill, textColor, size, font } : null;
  const shownStyle = zoneStyle(style, ownLook);

  function apply() {
    onApply(style, zone && { ...zone, look: ownLook });
    onClose();
  }
  return (
    <Dialog
      title={t('Apparence du caviardage')}
      size="medium"
      className="dialog-columns"
      answer={{ label: t('Appliquer'), give: apply }}
      onClose={onClose}
    >
      <div>
        <Section icon="eye" title={t('Apparence de toutes les zones')}>
          <LookFields look={style} onChange={changeStyle} />
          <Row>
            <Select
              label={t('Alignement')}
              value={style.align}
              options={ALIGNMENTS}
              onChange={align => changeStyle({ align })}
            />
            <Checkbox label={t('Texte répété')} checked={style.repeat} onChange={repeat => changeStyle({ repeat })} />
          </Row>
          <Field label={t('Texte écrit sur chaque zone (motif de l’occultation)')}>
            <input
              type="text"
              placeholder={t('ex. Occulté — art. L311-6 du CRPA')}
              value={style.text}
              onChange={({ target }) => changeStyle({ text: target.value })}
            />
          </Field>
        </Section>
        {zone && (
          <ZoneSection zone={zone} onChange={setZone}>
            <Checkbox
              label={t('Apparence propre à la zone sélectionnée')}
              checked={hasOwnLook}
              onChange={setHasOwnLook}
            />
            {hasOwnLook ? (
              <LookFields look={look} onChange={fields => setLook({ ...look, ...fields })} />
            ) : (
              <p className="hint">{t('Décoché : la zone prend l’apparence de toutes les zones, ci-dessus.')}</p>
            )}
          </ZoneSection>
        )}
      </div>
      <div>
        <Preview size={before?.size ?? USUAL_SIZE} style={shownStyle} text={zoneText(style, zone?.text)} />
        <CodeSets
          hasZone={!!zone}
          onWrite={(text, target) => {
            if (target === 'all') changeStyle({ text });
            else if (zone) setZone({ ...zone, text });
          }}
          onImport={onImport}
          onExport={onExport}
        />
      </div>
    </Dialog>
  );
}

interface ZoneSectionProps {
  zone: StyledZone;
  onChange(zone: StyledZone): void;
  children: React.ReactNode;
}

function ZoneSection({ zone, onChange, children }: ZoneSectionProps) {
  const { text, note } = zone;
  const { author, subject = '', created } = note;
  const date = shownDate(created);
  const field = (label: string, value: string, change: (value: string) => StyledZone, placeholder?: string) => (
    <Field label={label}>
      <input
        type="text"
        dir="auto"
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => onChange(change(target.value))}
      />
    </Field>
  );
  return (
    <Section icon="eye" title={t('Texte et apparence de la zone sélectionnée')}>
      <Row>
        {field(t('Auteur de la marque'), author, author => ({ ...zone, note: { ...note, author } }))}
        {field(
          t('Sujet'),
          subject,
          subject => ({ ...zone, note: { ...note, subject } }),
          t('ex. données personnelles'),
        )}
      </Row>
      {date && <p className="hint">{t('marquée le {date}', { date })}</p>}
      {field(
        t('Texte de la zone sélectionnée (prioritaire)'),
        text,
        text => ({ ...zone, text }),
        t('Vide : le texte ci-dessus'),
      )}
      {children}
    </Section>
  );
}

/** As the file will show it: a text that is too long for the zone is cut here too. */
function Preview({ size: { width, height }, style, text }: { size: Size; style: RedactionStyle; text: string }) {
  return (
    <svg
      className="cover-preview"
      role="img"
      aria-label={t('Aperçu')}
      viewBox={`0 0 ${width} ${height}`}
      width={PREVIEW_SCALE * width}
    >
      <g transform={`matrix(1,0,0,-1,0,${height})`}>
        <Cover rect={[0, 0, width, height]} text={text} style={style} rotation={0} />
      </g>
    </svg>
  );
}
