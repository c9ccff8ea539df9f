import { useRef, useState } from 'react';
import { type FitMode, readPercent } from '../../../core/viewer/zoom';
import { t } from '../../i18n';
import { viewDialogs, viewScale, viewSettings, zoomTo } from '../../state/viewer/viewer';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { LateProposals } from '../kit/controls/LateProposals';
import { Dialog } from '../kit/dialogs/Dialog';
import { PROPOSING, selectOnEntry } from '../kit/keys/focus';

const PRESETS = [25, 50, 75, 100, 125, 150, 200, 300, 400];

const FITS: readonly [FitMode, string][] = [
  ['width', t('Largeur de page')],
  ['page', t('Page entière')],
  ['height', t('Hauteur de page')],
];

interface ZoomToProps {
  percent: number;
  onApply(zoom: number | FitMode): void;
  onClose(): void;
}

export function ZoomToDialog({ percent, onApply, onClose }: ZoomToProps) {
  const [text, setText] = useState(String(percent));
  const field = useRef<HTMLInputElement>(null);
  const typed = readPercent(text);

  return (
    <Dialog
      title={t('Zoom à')}
      size="small"
      onClose={onClose}
      answer={{
        label: t('OK'),
        give: () => typed !== null && onApply(typed),
        refusal: typed === null && t('Entre 10 et 400 %.'),
      }}
    >
      <Row>
        <label>
          {t('Agrandissement')}
          <input
            {...PROPOSING}
            ref={field}
            autoFocus
            size={8}
            aria-label={t('Pourcentage')}
            aria-invalid={typed === null}
            value={text}
            onChange={event => setText(event.target.value)}
            onFocus={selectOnEntry}
          />
          %
        </label>
      </Row>
      <LateProposals field={field} text={text} write={setText} entries={PRESETS.map(String)} />
      <Row>
        {PRESETS.map(preset => (
          <Button key={preset} onClick={() => onApply(preset)}>
            {preset} %
          </Button>
        ))}
      </Row>
      <Row>
        {FITS.map(([mode, label]) => (
          <Button key={mode} onClick={() => onApply(mode)}>
            {label}
          </Button>
        ))}
      </Row>
    </Dialog>
  );
}

export default function ZoomToHost() {
  const app = useAppWindow();
  const close = () => app.set(viewDialogs, { zoomTo: false });
  function apply(zoom: number | FitMode) {
    close();
    if (typeof zoom === 'number') zoomTo(app, zoom / 100);
    else app.set(viewSettings, { zoom: { mode: zoom } });
  }
  return <ZoomToDialog percent={Math.round(app.get(viewScale) * 100)} onApply={apply} onClose={close} />;
}
