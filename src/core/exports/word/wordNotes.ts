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
  /** The look of its end, which its sign has too. */
  end: string;
}

export const noteXml = (id: number, { mark }: Note, { runs, end }: NoteText, numbers: NoteNumbers) =>
  `<w:footnote w:id="${id}"><w:p><w:pPr><w:spacing w:line="240" w:lineRule="auto"/>${end}</w:pPr>` +
  `<w:r>${raised(end)}${numbers === 'own' ? `<w:t>${mark}</w:t>` : '<w:footnoteRef/>'}</w:r>${runs}</w:p></w:footnote>`;

const raised = (look: string) =>
  `${look.replace('</w:rPr>', '') || '<w:rPr>'}<w:vertAlign w:val="superscript"/></w:rPr>`;

export const noteReferenceXml = (id: number, { mark }: Note, look: string, numbers: NoteNumbers) =>
  `<w:r>${look}<w:footnoteReference ${numbers === 'own' ? 'w:customMarkFollows="1" ' : ''}w:id="${id}"/>${
    numbers === 'own' ? `<w:t>${mark}</w:t>` : ''
  }</w:r>`;
