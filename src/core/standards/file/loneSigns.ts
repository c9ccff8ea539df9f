import { parseContent } from '../../content/parseContent';
import { isRegular } from '../../pdf/file/byteClasses';
import { seemsFaulty } from './outsideStrings';

const [SLASH, POINT] = Array.from('/.', character => character.charCodeAt(0));

/** Whether content has a sign in place of a number: readers take it for 0, and a strict check for an instruction. */
export const hasLoneSign = (content: Uint8Array): boolean =>
  seemsToHaveLoneSign(content) &&
  parseContent(content).some(({ op, start, end }) => op !== 'BI' && seemsToHaveLoneSign(content.subarray(start, end)));

const seemsToHaveLoneSign = (content: Uint8Array) =>
  seemsFaulty(content, '-+.', at => {
    const before = content[at - 1] as number;
    const after = content[content[at] !== POINT && content[at + 1] === POINT ? at + 2 : at + 1] as number;
    return before !== SLASH && !isRegular(before) && !isRegular(after);
  });
