import { isCfb } from '../compoundFiles/readCfb';
import type { ParsedEmail } from './emailDocument';

/** Whatever the file is called: mails of both kinds are stored under either name. */
export const readEmail = async (bytes: Uint8Array): Promise<ParsedEmail> =>
  isCfb(bytes) ? (await import('./parseMsg')).parseMsg(bytes) : (await import('./parseEml')).parseEml(bytes);
