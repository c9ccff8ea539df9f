import { newAnnotationId, type Stamp } from '../../../core/comments/annotation';
import { centerOf, fitInto, type Point, type Rect } from '../../../core/geometry/geometry';
import { rectAroundCenter, visualSize } from '../../../core/geometry/viewGeometry';
import { latin1Bytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { addComment, binaries } from '../../state/comments/comments';
import { setHint, setStatus } from '../../state/frame/status';
import { loadHandwritten, signaturePlacing } from '../../state/signing/handwrittenSignatures';
import { toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { placeObjects } from './editObjects';
import { imageObject } from './pictures';

/** In points. */
const USUAL_WIDTH = 160;

/** Of the user's handwritten signatures the chosen one, around a point or as large as a drawn box allows. */
export function placeSignature(app: AppWindow, { page, rotation }: PageFrame, at: Point, box: Rect | null) {
  const { signatureId } = app.get(toolSettings);
  const signatures = loadHandwritten();
  const signature = signatures.find(({ id }) => id === signatureId) ?? signatures.find(({ default: usual }) => usual);
  if (!signature) return setStatus(app, t('Aucune signature : créez-en une.'));

  const { width, height, label, base64 } = signature;
  const room = box ? visualSize(box, rotation) : { width: USUAL_WIDTH, height: Infinity };
  const size = fitInto(width, height, room.width, room.height);
  const center = box ? centerOf(box) : at;
  const rect = rectAroundCenter(center, size.width, size.height, rotation);
  const bytes = latin1Bytes(atob(base64));

  if (!app.get(signaturePlacing).asComment) {
    if (placeObjects(app, page.id, [imageObject({ format: 'png', bytes }, rect, rotation)]))
      setHint(app, t('Signature apposée. Cliquez de nouveau sur une page pour l’apposer ailleurs.'));
    return;
  }
  const now = new Date().toISOString();
  const stamp: Stamp = {
    id: newAnnotationId(),
    author: app.get(authorState).author,
    created: now,
    modified: now,
    contents: '',
    color: [0, 0, 0],
    opacity: 1,
    kind: 'stamp',
    rect,
    rotation,
    label: t('Signature « {label} »', { label }),
    image: { format: 'png', binary: binaries.keep(bytes) },
  };
  addComment(app, page.id, stamp);
  setHint(
    app,
    t(
      'Signature apposée comme commentaire (volet Commentaires). Cliquez de nouveau sur une page pour l’apposer ailleurs.',
    ),
  );
}
