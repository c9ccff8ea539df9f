import { useState } from 'react';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Swatches } from '../../kit/controls/ColorPicker';
import { Field, FieldGroup, Select } from '../../kit/controls/fields';
import { pointOptions } from '../../kit/controls/listOptions';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import type { EditorDialogProps } from '../dialogs';
import { FRAME_BLACK, FRAME_COLORS, SHADINGS } from './paragraphColors';
import { presentParagraph } from './presentParagraph';
import { setParagraph } from './setParagraph';

const WIDTHS = [0.5, 0.75, 1, 1.5, 2.25, 3];

export function BorderDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  const [{ border, shading }] = useState(() => app.get(presentParagraph)?.edit.style ?? {});
  const [width, setWidth] = useState(border?.width ?? 0);
  const [color, setColor] = useState(border?.color ?? FRAME_BLACK);
  const [background, setBackground] = useState(shading);
  const give = () => {
    onClose();
    setParagraph(app, { border: width > 0 ? { width, color } : undefined, shading: background });
  };
  return (
    <Dialog title={t('Bordure et trame')} size="small" onClose={onClose} answer={{ label: t('Appliquer'), give }}>
      <Section icon="layout" title={t('Bordure autour du paragraphe')}>
        <Field label={t('Épaisseur')}>
          <Select
            value={width}
            options={[{ value: 0, label: t('Aucune') }, ...pointOptions(WIDTHS, width || 1)]}
            onChange={setWidth}
          />
        </Field>
        <FieldGroup label={t('Couleur')}>
          <Swatches
            label={t('Couleur de la bordure')}
            swatches={FRAME_COLORS}
            value={color}
            disabled={!width}
            onChange={color => setColor(color)}
          />
        </FieldGroup>
      </Section>
      <Section icon="palette" title={t('Trame (fond)')}>
        <Swatches label={t('Trame (fond)')} swatches={SHADINGS} value={background} onChange={setBackground} />
      </Section>
    </Dialog>
  );
}
