/*
 * Draws the two font settings of a reduction: which missing fonts to embed, and which fonts to
 * take out. It holds no state of its own: the values come in through the fonts prop, and each edit
 * goes back up as a whole new object through onChange. The caller must store that object and pass
 * it down again, or the fields won't show the edit.
 */
import { LONGEST_FONT_LIST, type OptimizeChoice } from '../../../core/reduction/optimizeChoice';
import { t } from '../../i18n';
import { Field, optionsOf, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';

type Fonts = OptimizeChoice['fonts'];

/**
 * Built once when the module loads, so the labels are translated at that moment and not at each
 * drawing.
 */
const EMBEDDING = optionsOf<Fonts['embed']>({
  keep: t('Laisser telles quelles'),
  all: t('Incorporer celles de cet ordinateur'),
  list: t('Incorporer seulement celles-ci'),
});

interface FontsSectionProps {
  fonts: Fonts;
  onChange(fonts: Fonts): void;
}

/** Which fonts come into a reduced copy, and which leave it. */
export function FontsSection({ fonts, onChange }: FontsSectionProps) {
  // Copies the current fonts and replaces just the changed keys. Switching from "list" to "all"
  // therefore hides the text field but keeps what was typed in always, and it is there again when
  // "list" is chosen once more.
  const change = (changed: Partial<Fonts>) => onChange({ ...fonts, ...changed });
  return (
    <Section icon="text" title={t('Polices')}>
      <Field
        label={t('Polices non incorporées')}
        hint={t(
          'Laisser telles quelles : rien ne change. Incorporer : la police est prise sur cet ordinateur et mise dans le fichier, qui s’affiche alors pareil partout (fichier un peu plus lourd) ; une police absente de l’ordinateur reste non incorporée.',
        )}
      >
        <Select value={fonts.embed} options={EMBEDDING} onChange={embed => change({ embed })} />
      </Field>
      {fonts.embed === 'list' && (
        <input
          type="text"
          aria-label={t('Incorporer seulement celles-ci')}
          placeholder={t('Ex. : Arial, Times New Roman')}
          maxLength={LONGEST_FONT_LIST}
          value={fonts.always}
          onChange={({ target }) => change({ always: target.value })}
        />
      )}
      <Field
        label={t('Ne jamais incorporer')}
        hint={t(
          'Vide : rien ne change. Sinon, ces polices (et leurs variantes gras, italique) sont retirées du fichier et le lecteur prend celles de l’ordinateur — seulement les polices simples, sans risque pour l’affichage du texte. À laisser vide pour un document à archiver.',
        )}
      >
        <input
          type="text"
          placeholder={t('Ex. : Arial, Calibri (vide : rien ne change)')}
          maxLength={LONGEST_FONT_LIST}
          value={fonts.never}
          onChange={({ target }) => change({ never: target.value })}
        />
      </Field>
    </Section>
  );
}
