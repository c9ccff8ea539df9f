import { settings } from '../programFile';
import { hasHelper } from '../tools/toolPath';

export interface UpdateSettings {
  /** Scheme, host and port. */
  server: string;
  /** Whose signature an installer must bear. */
  publisher: string;
}

/** Undefined where nothing tells whom to ask or whom to believe: no page then speaks of updates. */
export function updateSettings(env = settings(), canCheck = hasHelper()): UpdateSettings | undefined {
  const { OSTREL_UPDATE_SERVER: address = '', OSTREL_PUBLISHER: publisher } = env;
  if (!canCheck || !publisher || !URL.canParse(address)) return undefined;
  const { protocol, origin } = new URL(address);
  return protocol === 'https:' ? { server: origin, publisher } : undefined;
}
