import { useRef, useState } from 'react';
import { fitThumbSize } from '../../../../core/build/fitThumbSize';
import { displaySize } from '../../../../core/geometry/pageSize';
import { chosenIndices, togglePageInRange } from '../../../../core/pages/combining/fileRange';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { useMeasure } from '../../kit/useMeasure';
import type { ListedFile } from './fileList';
import { PagePicker } from './PagePicker';
import { useShownFile } from './useShownFile';

/** The widths of a thumbnail. */
const SIZES = [80, 120, 170, 240] as const;

interface FilePreviewProps {
  file: ListedFile;
  /** The width of the thumbnails that the user has chosen; else they suit the room. */
  zoom: number | undefined;
  onZoom(width: number): void;
  onRange(range: string): void;
  onUnlock(): void;
}

/** The pages of one file, to take or leave each of them. */
export function FilePreview({ file, zoom, onZoom, onRange, onUnlock }: FilePreviewProps) {
  const { name, range, pages: count, lock, damage, toConvert } = file;
  const shown = useShownFile(file);
  const list = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState({ width: 0, height: 0 });
  /** Why a click did nothing, as long as the same pages are chosen. */
  const [note, setNote] = useState({ range: '', text: '' });
  useMeasure(
    () => [list.current],
    () => {
      const { clientWidth: width = 0, clientHeight: height = 0 } = list.current ?? {};
      if (width !== room.width || height !== room.height) setRoom({ width, height });
    },
  );

  if (damage) return <p className="trouble">{t(damage)}</p>;
  if (toConvert) return <p>{t('Aperçu des pages : PDF seulement (ce fichier est converti au moment de combiner).')}</p>;
  const locked = lock && (
    <Row>
      <p>
        {
          {
            opening: t('Ce fichier est protégé par un mot de passe.'),
            certificate: t('« {name} » ne s’ouvre qu’avec le certificat d’un de ses destinataires.', { name }),
            rights: t('L’auteur de ce fichier en limite l’usage : son mot de passe lève ces restrictions.'),
          }[lock]
        }
      </p>
      <Button onClick={onUnlock}>
        {lock === 'certificate' ? t('Choisir le certificat…') : t('Saisir le mot de passe…')}
      </Button>
    </Row>
  );
  if (locked && lock !== 'rights') return locked;
  if (shown === null) return <p>{t('Aperçu impossible (fichier protégé ou illisible).')}</p>;

  const [first] = shown?.sizes ?? [];
  const firstSize = first && displaySize(first, 0);
  const width =
    zoom ?? (room.width ? fitThumbSize(room, SIZES, firstSize && firstSize.height / firstSize.width) : SIZES[1]);
  const step = SIZES.findIndex(size => size >= width);
  const zoomTo = (size: number | undefined) => size && onZoom(size);
  const chosen = new Set(count ? chosenIndices(range, count) : []);

  function toggle(index: number) {
    const next = togglePageInRange(range, count ?? 0, index + 1);
    const isWrong = range.trim() && chosen.size === 0;
    if (next !== null) onRange(next);
    else
      setNote({
        range,
        text: isWrong
          ? t('Étendue incompréhensible : corrigez-la ou videz-la.')
          : t('Gardez au moins une page de ce fichier (ou retirez-le de la liste).'),
      });
  }

  return (
    <>
      {locked}
      <Row>
        <span className="hint combine-count">
          {count === undefined
            ? t('Lecture des pages…')
            : t('{count} page(s), {chosen} prise(s) — cliquez une page pour la prendre ou non', {
                count,
                chosen: chosen.size,
              })}
        </span>
        {range.trim() && (
          <Button title={t('Prendre toutes les pages de ce fichier')} onClick={() => onRange('')}>
            {t('Toutes')}
          </Button>
        )}
        <IconButton
          icon="zoomOut"
          label={t('Vignettes plus petites')}
          disabled={step <= 0}
          onClick={() => zoomTo(SIZES[step - 1])}
        />
        <IconButton
          icon="zoomIn"
          label={t('Vignettes plus grandes')}
          disabled={step === SIZES.length - 1}
          onClick={() => zoomTo(SIZES[step + 1])}
        />
      </Row>
      {shown ? (
        <PagePicker
          {...shown}
          label={t('Pages de {name}', { name })}
          list={list}
          width={width}
          roomWidth={room.width}
          chosen={chosen}
          onToggle={toggle}
        />
      ) : (
        count !== undefined && <p className="hint">{t('Aperçu…')}</p>
      )}
      {note.text && note.range === range && <p role="status">{note.text}</p>}
    </>
  );
}
