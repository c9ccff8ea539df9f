import { useId } from 'react';
import { t } from '../../i18n';
import { type Accessibility, chooseLayoutTags, saveAccessibility, useAccessibility } from '../../state/accessibility';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { Checkbox, Field, optionsOf, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { Section } from '../kit/dialogs/Section';

const COLOR_MODES = optionsOf({
  document: t('Couleurs du document'),
  windows: t('Couleurs du système (suit son contraste élevé)'),
  contrast: t('Contraste élevé'),
  custom: t('Couleurs choisies'),
});

const CONTRAST_LABELS = optionsOf({
  greenOnBlack: t('Vert sur noir'),
  yellowOnBlack: t('Jaune sur noir'),
  whiteOnBlack: t('Blanc sur noir'),
  blackOnWhite: t('Noir sur blanc'),
});

const SCOPE_LABELS = optionsOf({
  all: t('Toutes les couleurs (texte, traits et images ramenés aux deux teintes)'),
  blackText: t('Seulement le texte noir ou gris foncé (images et couleurs inchangées)'),
  blackTextAndLines: t('Le texte et les dessins au trait noirs ou gris foncés (images et couleurs inchangées)'),
});

const READING_ORDERS = optionsOf({
  file: t('Ordre du fichier (balises)'),
  leftRight: t('De gauche à droite et de haut en bas'),
});

/** Each change holds at once. */
export function AccessibilityOptions() {
  const settings = useAccessibility();
  const change = (fields: Partial<Accessibility>) => saveAccessibility({ ...settings, ...fields });
  const canTag = useSlice(provided, ({ commands }) => !!commands.tagDocument);
  const group = useId();
  const allPages = t('Préparer le texte de toutes les pages, jusqu’à');

  const picker = (field: 'background' | 'text', label: string) => (
    <label key={field}>
      {label}
      <input type="color" value={settings[field]} onChange={event => change({ [field]: event.target.value })} />
    </label>
  );
  const details = {
    document: null,
    windows: null,
    contrast: (
      <Select
        aria-label={t('Contraste élevé')}
        value={settings.contrast}
        options={CONTRAST_LABELS}
        onChange={contrast => change({ contrast })}
      />
    ),
    custom: [picker('background', t('fond')), picker('text', t('texte'))],
  };

  return (
    <Section icon="person" title={t('Accessibilité')}>
      <p className="hint">{t('Couleurs des pages à l’écran (le fichier n’est pas modifié, l’impression non plus).')}</p>
      <div className="choices">
        {COLOR_MODES.map(({ value, label }) => (
          <Row key={value}>
            <label className="choice">
              <input
                type="radio"
                name={group}
                checked={value === settings.colors}
                onChange={() => change({ colors: value })}
              />
              <span>{label}</span>
            </label>
            {value === settings.colors && details[value]}
          </Row>
        ))}
      </div>
      {settings.colors !== 'document' && (
        <Field label={t('Couleurs remplacées')}>
          <Select value={settings.scope} options={SCOPE_LABELS} onChange={scope => change({ scope })} />
        </Field>
      )}

      <p className="hint">
        {t(
          'Les lecteurs d’écran (NVDA, JAWS, Narrateur, Orca) lisent le texte des pages avec les outils « Sélectionner » et « Sélection de texte ».',
        )}
      </p>
      <Field label={t('Ordre de lecture')}>
        <Select
          value={settings.readingOrder}
          options={READING_ORDERS}
          onChange={readingOrder => change({ readingOrder })}
        />
      </Field>
      <Row>
        <Checkbox label={allPages} checked={settings.allPages} onChange={allPages => change({ allPages })} />
        <NumberField
          aria-label={allPages}
          value={settings.largeThreshold}
          min={1}
          max={1000}
          onChange={largeThreshold => change({ largeThreshold })}
        />
        {t('pages (au-delà : pages proches de l’écran seulement)')}
      </Row>
      <Checkbox
        label={t('Annoncer le document à l’ouverture (titre, nombre de pages)')}
        checked={settings.announce}
        onChange={announce => change({ announce })}
      />

      {canTag && (
        <>
          <p className="hint">{t('Balisage (Traitement avancé › Baliser, Ordre de lecture › Détecter les zones).')}</p>
          <Checkbox
            label={t('Reconnaître les tableaux et les listes d’après la mise en page')}
            title={t(
              'Colonnes alignées : tableau (Table, TR, TH, TD) ; lignes qui commencent par une puce ou un numéro : liste (L, LI, Lbl, LBody). Sur les pages sans zone tracée. Sans la case : titres et paragraphes, comme avant.',
            )}
            checked={settings.layoutTags}
            onChange={chooseLayoutTags}
          />
        </>
      )}
    </Section>
  );
}
