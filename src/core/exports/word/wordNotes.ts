import { XML_HEADER } from '../../officePackages/officeXml';
import { WORD_NAMESPACES } from '../../officePackages/wordPackage';
import type { Note } from '../structure/exportStructure';
import type { NoteNumbers } from '../structure/noteNumbers';

const SEPARATORS = [
  ['separator', -1],
  ['continuationSeparator', 0],
] as const;

export const notesXml = (notes: readonly string[]) =>
  `${XML_HEADER}<w:footnotes ${WORD_NAMESPACES}>${SEPARATORS.map(
    ([type, id]) =>
      `<w:footnote w:type="${type}" w:id="${id}"><w:p><w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr><w:r><w:${type}/></w:r></w:p></w:footnote>`,
  ).join('')}${notes.join('')}</w:footnotes>`;

export interface NoteText {
  runs: string;
  /** The look of its end. */
  end: string;
}

const SIGN = '<w:rStyle w:val="FootnoteReference"/>';

export const noteXml = (id: number, { mark }: Note, { runs, end }: NoteText, numbers: NoteNumbers) =>
  `<w:footnote w:id="${id}"><w:p><w:pPr><w:pStyle w:val="FootnoteText"/>${end}</w:pPr>` +
  `<w:r><w:rPr>${SIGN}</w:rPr>${numbers === 'own' ? `<w:t>${mark}</w:t>` : '<w:footnoteRef/>'}</w:r>` +
  `<w:r><w:t xml:space="preserve"> </w:t></w:r>${runs}</w:p></w:footnote>`;

/** `look` are the other properties of the sign. */
export const noteReferenceXml = (id: number, { mark }: Note, look: string, numbers: NoteNumbers) =>
  `<w:r><w:rPr>${SIGN}${look}</w:rPr><w:footnoteReference ${numbers === 'own' ? 'w:customMarkFollows="1" ' : ''}w:id="${id}"/>${
    numbers === 'own' ? `<w:t>${mark}</w:t>` : ''
  }</w:r>`;
