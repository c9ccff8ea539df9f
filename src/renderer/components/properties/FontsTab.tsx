import type { FontFact } from '../../../core/opening/docFacts';
import type { ScreenFont } from '../../../core/systemFonts/screenFont';
import { t } from '../../i18n';
import { describeScreenFont } from './describeScreenFont';
import { fontFactKey } from './documentFacts';

type ScreenFonts = ReadonlyMap<string, ScreenFont> | null | undefined;

interface FontsTabProps {
  /** Undefined while they are being read, null when they can't be. */
  fonts: readonly FontFact[] | null | undefined;
  /** By their `fontFactKey`; undefined while they are being read, null when they can't be. */
  screenFonts: ScreenFonts;
}

export function FontsTab({ fonts, screenFonts }: FontsTabProps) {
  // Null has to be tested before the falsy test that follows, which would otherwise show a failed
  // reading as one still under way.
  if (fonts === null) return <p>{t('Les polices de ce fichier ne peuvent pas être lues.')}</p>;
  if (!fonts) return <p>{t('Lecture…')}</p>;
  if (fonts.length === 0) return <p>{t('Aucune police (document image, par exemple numérisé).')}</p>;
  return (
    <section className="document-fonts" aria-label={t('Polices')}>
      <table>
        <thead>
          <tr>
            <th scope="col">{t('Police')}</th>
            <th scope="col">{t('Type')}</th>
            <th scope="col">{t('Incorporée')}</th>
            <th scope="col">{t('À l’écran')}</th>
          </tr>
        </thead>
        <tbody>
          {fonts.map(font => (
            <tr key={fontFactKey(font)}>
              <td>{font.name}</td>
              <td>{font.type}</td>
              <td>{font.embedded ? (font.subset ? t('oui (sous-ensemble)') : t('oui')) : t('non')}</td>
              <td>{onScreen(font, screenFonts)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {fonts.some(({ embedded }) => !embedded) && (
        <p className="hint">
          {t(
            'À l’écran : police avec laquelle Ostrel PDF dessine une police non incorporée (sur un autre ordinateur ou dans un autre lecteur, elle peut être différente).',
          )}
        </p>
      )}
    </section>
  );
}

function onScreen(font: FontFact, screenFonts: ScreenFonts) {
  if (font.embedded) return t('celle du fichier');
  if (!screenFonts) return screenFonts === null ? t('non lue') : t('Lecture…');
  // The map must have been built with the same `fontFactKey`, for instance
  // "Helvetica|Type1|false". A font missing from a finished map is reported as not shown, not as
  // an error.
  const shown = screenFonts.get(fontFactKey(font));
  return shown ? describeScreenFont(shown) : t('non affichée dans ce document');
}
