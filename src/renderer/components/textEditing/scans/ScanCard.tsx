import { useState } from 'react';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { readingOf, scannedPages } from '../../../state/ocr/scannedPages';
import { textEditUi } from '../../../state/typing/textEditing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button } from '../../kit/controls/Button';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { readScan } from './readScan';

interface CardProps {
  frame: PageFrame;
  /** Whether there is anything else to edit on the page: then it stays within reach. */
  hasText: boolean;
  /** Whether something was read that is not there as letters already. */
  hasRead: boolean;
}

/** On a page that is a picture, offers to read its text. */
export function ScanCard({ frame: { page, source }, hasText, hasRead }: CardProps) {
  const app = useAppWindow();
  const { leave } = useSlice(textEditUi);
  const reading = useSlice(scannedPages, all => readingOf(all, page));
  const [isDismissed, setDismissed] = useState(false);
  if (isDismissed || (reading && 'blocks' in reading && hasRead)) return null;
  const close = <Button onClick={() => setDismissed(true)}>{t('Fermer')}</Button>;

  function content() {
    if (!reading)
      return (
        <>
          <h2>{t('Cette page est une image scannée')}</h2>
          <p>
            {t(
              'Son texte n’est pas modifiable tel quel. Ostrel PDF peut le lire sur l’image, puis réécrire vos modifications dans la même police, à la même place.',
            )}
          </p>
          <Button kind="primary" onClick={() => readScan(app, page, source)}>
            {t('Lire le texte de la page')}
          </Button>
          {hasText ? (
            close
          ) : (
            <Button kind="plain" onClick={leave}>
              {t('Non merci, revenir à l’outil Sélectionner')}
            </Button>
          )}
        </>
      );
    if ('stop' in reading)
      return (
        <>
          <h2>{t('Lecture de la page…')}</h2>
          <p>{t('Ostrel PDF reconnaît le texte et retrouve sa police, sa taille et sa couleur.')}</p>
          <progress aria-label={t('Lecture de la page…')} />
          <Button onClick={reading.stop}>{t('Annuler')}</Button>
        </>
      );
    return (
      <>
        <h2>{t('Aucun texte reconnu')}</h2>
        <p>{t('Ostrel PDF n’a pas trouvé de texte lisible sur cette page.')}</p>
        {close}
      </>
    );
  }

  return (
    <div className={classes('scan-veil', hasText && 'beside')}>
      <div className="scan-card" role="dialog" aria-label={t('Page scannée')}>
        <Icon name="ocr" />
        {content()}
      </div>
    </div>
  );
}
