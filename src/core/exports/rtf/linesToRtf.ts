import { joinBytes } from '../../../shared/joinBytes';
import { latin1Bytes } from '../../pdf/strings';
import type { TextLine } from '../pages/exportPage';
import { linesToParagraphs } from '../pages/textLines';
import { A4, documentInfo, paper } from './rtfTables';
import { halfPoints, rtfEscape } from './rtfText';

/** Paragraphs alone, with their size and bold. */
export function linesToRtf(pages: readonly (readonly TextLine[])[], title: string): Uint8Array<ArrayBuffer> {
  const head = [
    '{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1',
    '{\\fonttbl{\\f0\\fswiss\\fcharset0 Calibri;}}',
    documentInfo(title),
    paper(...A4),
  ];
  const body = pages.map((lines, index) => {
    const paragraphs = linesToParagraphs(lines).map(({ text, size, bold }) => {
      const [start, end] = bold ? ['\\b', '\\b0'] : ['', ''];
      return `\\pard\\sa${Math.round(6 * size)}\\f0\\fs${halfPoints(size)}${start} ${rtfEscape(text)}${end}\\par`;
    });
    const rtf = paragraphs.length ? paragraphs : ['\\pard\\par'];
    return latin1Bytes([...(index ? ['\\page'] : []), ...rtf, ''].join('\r\n'));
  });
  return joinBytes([latin1Bytes([...head, ''].join('\r\n')), ...body, latin1Bytes('}')]);
}
