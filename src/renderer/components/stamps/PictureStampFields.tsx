/*
 * Draws the fields for a stamp made from a picture: the file button and, once there is a picture,
 * its name and a sample. All values and changes belong to the parent, which also opens the file
 * choice.
 */
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Field, Row } from '../kit/controls/fields';
import { StampPreview } from '../kit/pages/StampPreview';

interface PictureStampFieldsProps {
  /**
   * Undefined until a picture is there; name field and sample stay hidden as long.
   */
  picked: CustomStamp | undefined;
  /**
   * As typed, spaces included. It may be empty: StampDialog then keeps the label that the picture
   * already has.
   */
  name: string;
  /** The picture comes from a page, and has no name yet. */
  isDraft: boolean;
  onPick(): void;
  onName(name: string): void;
}

export const PictureStampFields = ({ picked, name, isDraft, onPick, onName }: PictureStampFieldsProps) => (
  <>
    <p className="hint">
      {t(
        'Signature scannée, logo, tampon d’un autre logiciel : image PNG ou JPEG, ou PDF (sa première page, rognée à son dessin).',
      )}
    </p>
    <Row>
      <Button onClick={onPick}>{picked ? t('Choisir un autre fichier…') : t('Choisir un fichier…')}</Button>
    </Row>
    {picked && (
      <>
        <Field label={t('Nom du tampon')}>
          <input
            // biome-ignore lint/a11y/noAutofocus: the dialog is there for it
            autoFocus={isDraft}
            placeholder={isDraft ? t('Ex. : Cachet Brisdal, Signature du gérant…') : undefined}
            value={name}
            onChange={({ target }) => onName(target.value)}
          />
        </Field>
        <div className="stamp-sample stamp-paper">
          <StampPreview stamp={picked} />
        </div>
      </>
    )}
  </>
);
