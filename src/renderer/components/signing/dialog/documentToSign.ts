import type { SignatureTargets } from '../../../../core/signing/request';
import type { Unpack } from '../../../../core/signing/revisions/imagesUnder';
import { t } from '../../../i18n';
import { changedLayers } from '../../../pdf/opening/shownLayers';
import { editableDoc } from '../../../pdf/opening/source';
import { askVersions } from '../../../pdf/versions/askVersions';
import { baseName, type DocumentSnapshot, documentState } from '../../../state/document/document';
import { unchangedFile } from '../../../state/document/unchangedFile';
import { finishForSave } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { leftOut } from '../../files/saving/leftOut';
import type { Zone } from './signatureForm';

export interface DocumentToSign {
  bytes: Uint8Array;
  /** The document as it is in them. */
  snapshot: DocumentSnapshot;
  /** The bytes are the opened file, whose signatures stay valid. */
  isFile: boolean;
  targets: SignatureTargets;
  /** What could not be written into them. */
  missing: string;
  /** By redactions. */
  removedTexts: readonly string[];
  /** Whether a signature here would lie over what others have signed. */
  hidesSigned?(place: Zone): Promise<boolean>;
}

const pictures: Unpack = {
  unpack: async image => (await import('../../../pdf/pictures/unpackImage')).unpackImage(image),
};

/**
 * Only what has been changed is built: a file that is signed already goes on as it is. One that isn't begins with the present
 * version, for nobody could take earlier ones out of it afterwards.
 */
export async function documentToSign(app: AppWindow, signal?: AbortSignal): Promise<DocumentToSign> {
  await finishForSave(app);
  const { snapshot } = app.get(documentState);
  const { signatureTargets, targetsIn } = await import('../../../../core/signing/signatureTargets');
  const file = unchangedFile(app);
  // Who signs a plan signs the layers that he sees.
  const isAsShown = !!file && (file.signatureCount > 0 || (await changedLayers(file)).length === 0);
  if (isAsShown && !file.security) {
    const doc = await editableDoc(file);
    const targets = targetsIn(doc);
    const document = { bytes: file.bytes, snapshot, isFile: true, targets, missing: '', removedTexts: [] };
    if (!targets.signatures) {
      const bytes = await askVersions({ file: file.bytes }, 'present', {}, signal);
      return bytes ? { ...document, bytes, isFile: false, targets: await signatureTargets(bytes) } : document;
    }
    const { wouldHide } = await import('../../../../core/signing/wouldHide');
    return { ...document, hidesSigned: place => wouldHide(doc, place, pictures) };
  }
  const built = await app.doc.build(undefined, { title: app.get(baseName), signal });
  const targets = await signatureTargets(built.bytes);
  const missing = leftOut(built, t('Document préparé'));
  return { bytes: built.bytes, snapshot, isFile: false, targets, missing, removedTexts: built.removedTexts };
}
