import { isProtected } from '../../protection/security';
import type { PrintProfile } from '../printProfile';

/** Whether its PDF needs a password or withholds rights, which nothing may change afterwards. A standard allows neither. */
export const willEncrypt = ({ standard, security }: Pick<PrintProfile, 'standard' | 'security'>) =>
  standard === 'none' && isProtected(security);
