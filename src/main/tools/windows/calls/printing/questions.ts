import { french } from '../../../../../core/i18n';
import { letNextToFront } from '../front';
import { library } from '../library';

const isWindow: (window: bigint) => number = library('user32.dll').func('int32 __stdcall IsWindow(uintptr_t window)');
const failure: () => number = library('comdlg32.dll').func('uint32 __stdcall CommDlgExtendedError()');

/**
 * The window above which the next question comes. Without one the question has to be let to the front. It may have closed
 * since the print began, and Windows shows no question above one that is gone.
 */
export function questionOwner(): bigint {
  const owner = BigInt(process.env.OSTREL_OWNER || 0);
  if (isWindow(owner)) return owner;
  letNextToFront();
  return 0n;
}

/** Right after a dialog that has given nothing: its user has cancelled it, or it never came. */
export function checkCancelled(): undefined {
  if (failure()) throw new Error(french('La boîte d’impression de Windows ne s’est pas ouverte.'));
}
