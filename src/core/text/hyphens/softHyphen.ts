import { decodeTextString } from '../../pdf/textString';
import type { TextCell } from '../pageText';

/** Some programs say of a hyphen that it only parts the word at the end of the line. */
export const isSoftHyphen = ({ text, run: { actual } }: TextCell) =>
  text === '-' && actual !== undefined && decodeTextString(actual.written) === '\u00ad';
