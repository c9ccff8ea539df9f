import { formatDate } from './datePattern';
import type { InputFormat } from './fieldFormats';
import { formatDigits, formatNumber, movePoint, showsRed } from './formatNumber';
import { fitMask, usMask } from './masks';
import { parseNumber } from './parseNumber';
import { IMPOSSIBLE, readDate } from './readDate';

export interface ShownAnswer {
  text: string;
  red: boolean;
}

/** What a field shows of a plain answer. One that doesn't fit the format, of another program, is shown as it is. */
export function shownAnswer(answer: string, format: InputFormat | null | undefined): ShownAnswer {
  const red = format?.kind === 'number' && showsRed(answer, format.format);
  return { text: (answer && format && formatted(answer, format)) || answer, red };
}

function formatted(answer: string, format: InputFormat): string | undefined {
  switch (format.kind) {
    case 'number':
      return formatNumber(parseNumber(answer, format.format), format.format);
    case 'percent': {
      const share = parseNumber(answer, format);
      if (!Number.isFinite(share)) return undefined;
      const digits = (share < 0 ? '-' : '') + formatDigits(movePoint(share, 2), format);
      return format.signBefore ? `%${digits}` : `${digits}%`;
    }
    case 'date':
    case 'time': {
      const moment = readDate(format.pattern, answer);
      return moment && moment !== IMPOSSIBLE ? formatDate(format.pattern, moment) : undefined;
    }
    case 'usPhone':
    case 'usZip':
    case 'zip4':
    case 'ssn': {
      const digits = answer.replace(/\D/g, '');
      return fitMask(usMask(format.kind, digits) ?? '', digits);
    }
    default:
      return undefined;
  }
}
