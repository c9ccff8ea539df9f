/*
 * Lays buttons over the signature fields of one page, so that a signature can be checked, or an
 * empty field signed, where it stands. The fields are filtered first, then their rectangles are
 * carried into the layer by `frame.toLayer`. A click and a right click end in the same handler,
 * which opens the signing dialog or has the one field verified.
 */
import '../../kit/pageLayers/pageTarget.css';
import './SignatureTargets.css';
import type { MouseEvent } from 'react';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { type FormWidget, nameShown } from '../../../../core/forms/formWidget';
import { centerOf, isInRect, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { hiddenFields } from '../../../state/forms/formUi';
import { openDigitalSign } from '../../../state/signing/signing';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** A click on a signature of a page tells of it; one on an empty field signs there. */
export function SignatureTargets({ frame, widgets }: { frame: PageFrame; widgets: readonly FormWidget[] }) {
  const app = useAppWindow();
  const tool = useSlice(toolSettings, ({ tool }) => tool);
  const isHidden = useSlice(hiddenFields);
  // Once the fields are marked for clearing their targets go at once, although the fields
  // themselves leave the document at the save.
  const isOffered = useSlice(documentState, ({ following, extras }) => !following && !extras.clearSignatureFields);
  // The hooks stand above this return because React needs the same ones in the same order at each
  // render.
  if (!isOffered || (tool !== 'select' && tool !== 'hand')) return null;

  async function take(event: MouseEvent, { name, signed }: FormWidget) {
    // The page below would be selected, or show its menu.
    event.preventDefault();
    event.stopPropagation();
    if (!signed) return openDigitalSign(app, { field: name });
    // Loaded on demand: a page can be drawn, and an empty field signed, without the code that
    // checks signatures.
    const { verifySignatureField } = await import('./checkSignatures');
    await verifySignatureField(app, frame.source, name);
  }

  /** The handwritten signature or the stamp in a field could not be moved any more. */
  const holdsPlaced = (field: Rect) =>
    [...frame.page.annotations.map(annotationBounds), ...frame.page.objects.map(({ rect }) => rect)].some(placed =>
      isInRect(centerOf(placed), field),
    );
  return widgets.map((widget, at) => {
    const { id, type, signed, readOnly, rect } = widget;
    if (type !== 'signature' || isHidden(widget)) return null;
    // A signed field keeps its button whatever lies on it, for it can still be checked. On an
    // empty one, what counts is the centre of the placed thing: a stamp that overlaps the edge but
    // has its centre outside leaves the field open.
    if (!signed && (readOnly || holdsPlaced(rect))) return null;
    const name = nameShown(widget);
    const box = boxOfRect(transformRect(frame.toLayer, rect));
    // A box 20 wide and 50 high is narrow; one of 20 by 40 is not, as 40 does not exceed 2 × 20.
    const shape = box.height > 2 * box.width ? 'narrow' : '';
    // The words are whole on a small page too, in German as well.
    const fontSize = `min(var(--font-small), ${Math.max(box.width, box.height) / 8}px)`;
    // The longer side bounds the caption: in a box of 160 by 40 it is 20px at most.
    return (
      <button
        key={id}
        type="button"
        className={`page-target signature-target ${signed ? 'signed' : 'unsigned'} ${shape}`}
        data-at={at}
        title={
          signed
            ? t('Signature « {name} » : clic ou clic droit pour la vérifier', { name })
            : t('Champ de signature « {name} » : cliquez pour signer ici', { name })
        }
        style={{ ...box, fontSize }}
        onClick={click => take(click, widget)}
        onContextMenu={click => take(click, widget)}
      >
        {!signed && t('Signer ici')}
      </button>
    );
  });
}
