import { readHandwritten } from '../../../core/signing/looks';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { storedSlice } from '../../window/slices';
import { setHint } from '../frame/status';
import { shelf } from '../storage/shelf';
import { readStored, removeStored, writeStored } from '../storage/storage';
import { changeToolSettings, toolSettings } from '../tools';

/** The pictures of the user's handwritten signatures, in the order in which he made them. */
export const {
  load: loadHandwritten,
  useEntries: useHandwritten,
  change: changeHandwritten,
} = shelf('quorvin-pdf.signatures', readHandwritten);

/** The next click on a page places it. */
export function takeSignature(
  app: AppWindow,
  id: string,
  told = t('Cliquez sur la page pour apposer votre signature.'),
) {
  changeToolSettings(app, { tool: 'signature', signatureId: id });
  // Else it has been said why nothing can be placed.
  if (app.get(toolSettings).tool === 'signature') setHint(app, told);
}

const AS_COMMENT_KEY = 'ostrel.signature.commentaire';

/** How they come onto a page. */
export const signaturePlacing = storedSlice(
  () => ({ asComment: readStored(AS_COMMENT_KEY) === '1' }),
  ({ asComment }) => (asComment ? writeStored(AS_COMMENT_KEY, '1') : removeStored(AS_COMMENT_KEY)),
);
