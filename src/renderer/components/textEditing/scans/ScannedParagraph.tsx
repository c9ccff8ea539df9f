import { memo } from 'react';
import type { Rect } from '../../../../core/geometry/geometry';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { ScanBlock } from '../../../../core/text/scans/scanBlock';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { openScanned } from '../openParagraph';
import { frameOf, labelOf } from '../ParagraphFrame';

interface ScannedProps {
  frame: PageFrame;
  read: ScanBlock;
  edit: TextEdit | undefined;
  /** In page space. */
  box: Rect;
}

/** A paragraph of the page's picture: it can be corrected where it stands. */
export const ScannedParagraph = memo(({ frame, read, edit, box }: ScannedProps) => {
  const app = useAppWindow();
  const { block, scan } = read;
  const isDeleted = edit?.text === '';
  const { family, size, bold, italic } = scan;
  const title = isDeleted
    ? t('Texte supprimé : cliquez pour le rétablir ou le réécrire')
    : t('Cliquer pour modifier le texte (police retrouvée : {family}{x}{x2}, {size} pt)', {
        family,
        size,
        x: bold ? t(' gras') : '',
        x2: italic ? t(' italique') : '',
      });
  return (
    <div className="paragraph-frame-place" style={frameOf(frame, { block, box }).style}>
      <button
        type="button"
        className={classes('paragraph-frame', edit && 'edited', isDeleted && 'deleted')}
        aria-label={labelOf(edit?.text ?? block.flowText)}
        title={title}
        onClick={event => {
          const layer = event.currentTarget.closest('.text-edit-layer');
          openScanned(app, frame.page.id, read, event.detail ? pixelIn(frame, layer, event) : undefined);
        }}
      />
    </div>
  );
});
