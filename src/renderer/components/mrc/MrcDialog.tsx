/*
 * Lets the user set how a compact MRC copy is made and passes the settings on when the answer is
 * given. All controls edit one options object, which starts from `DEFAULT_MRC` at each mount. The
 * conversion itself is the business of `onConvert`.
 */
import { useState } from 'react';
import { DEFAULT_MRC, type MrcOptions } from '../../../core/mrc/mrcPage';
import { t } from '../../i18n';
import { Checkbox, Field, Row, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';

interface MrcDialogProps {
  /**
   * Its result is not awaited, so a failure has to be handled by whoever provides it.
   */
  onConvert(options: MrcOptions): void;
  onClose(): void;
}

/** How a compact copy is made. Nothing of it is kept for the next one. */
export function MrcDialog({ onConvert, onClose }: MrcDialogProps) {
  const [options, setOptions] = useState(DEFAULT_MRC);
  // Each control passes just its own field: `{ dpi: 400 }` replaces the resolution and leaves the
  // background, quality and both checkboxes as they were.
  const change = (changed: Partial<MrcOptions>) => setOptions({ ...options, ...changed });
  // The options are handed over before the dialog closes, and the conversion goes on without it.
  function convert() {
    onConvert(options);
    onClose();
  }
  // Text and background have separate resolutions. At 300 for the text and 100 for the background,
  // one background pixel covers 3 × 3 text pixels. Pixels grow with the square of the resolution,
  // so 400 holds about 1.8 times as many as 300. The qualities are fractions, and a higher one
  // compresses less.
  return (
    <Dialog
      title={t('Enregistrer en PDF MRC')}
      onClose={onClose}
      answer={{ label: t('Convertir…'), give: convert, autoFocus: true }}
    >
      <p>
        {t(
          'Compression par contenu mixte : idéal pour les documents scannés ou très illustrés. Les pages deviennent des images (texte net en haute résolution, fond couleur allégé), le texte reste cherchable. Le document ouvert n’est pas modifié : le résultat est enregistré dans un nouveau fichier.',
        )}
      </p>
      <Field label={t('Texte et traits')}>
        <Select
          value={options.dpi}
          options={[
            { value: 300, label: t('300 ppp (standard)') },
            { value: 400, label: t('400 ppp (très net, plus lourd)') },
          ]}
          onChange={dpi => change({ dpi })}
        />
      </Field>
      <Row>
        <Field label={t('Fond couleur')}>
          <Select
            value={options.backgroundDpi}
            options={[
              { value: 75, label: t('75 ppp (le plus léger)') },
              { value: 100, label: t('100 ppp (équilibré)') },
              { value: 150, label: t('150 ppp (photos plus fines)') },
            ]}
            onChange={backgroundDpi => change({ backgroundDpi })}
          />
        </Field>
        <Field label={t('Compression du fond')}>
          <Select
            value={options.quality}
            options={[
              { value: 0.4, label: t('Forte') },
              { value: 0.6, label: t('Moyenne') },
              { value: 0.8, label: t('Faible (meilleure qualité)') },
            ]}
            onChange={quality => change({ quality })}
          />
        </Field>
      </Row>
      <Checkbox
        label={t('Analyser les pages avant (garder les pages numériques, noir et blanc sans fond)')}
        title={t(
          'Pages déjà numériques (texte, sans image) gardées telles quelles ; pages en noir et blanc enregistrées sans fond couleur.',
        )}
        checked={options.analyze}
        onChange={analyze => change({ analyze })}
      />
      <Checkbox
        label={t('Reconnaître le texte des pages numérisées (OCR) en même temps')}
        title={t(
          'Les pages numérisées sans texte sont reconnues (langue du ruban) : le PDF MRC est aussi un PDF avec recherches.',
        )}
        checked={options.ocr}
        onChange={ocr => change({ ocr })}
      />
    </Dialog>
  );
}
