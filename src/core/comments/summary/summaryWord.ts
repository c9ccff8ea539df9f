import { Document, HeadingLevel, type IRunOptions, Packer, Paragraph, TextRun } from 'docx';
import { withoutNonXml } from '../../../shared/xml';
import { t } from '../../i18n';
import type { SummaryContent } from './summarizeComments';
import type { SummaryItem, SummarySort } from './summaryItems';
import { contentLines, itemParts, threadLines } from './summaryLines';

// Distances are in twentieths of a point, text sizes in halves.

/** The summary as a Word file. */
export async function wordSummary({ heading, subtitle, emptyText, groups, sortBy }: SummaryContent) {
  const children = [
    new Paragraph({ heading: HeadingLevel.TITLE, children: [run(heading)] }),
    new Paragraph({ spacing: { after: 240 }, children: [run(subtitle, { italics: true, color: '666666' })] }),
    ...(groups.length ? [] : [new Paragraph({ children: [run(emptyText)] })]),
    ...groups.flatMap(({ heading, items }) => [
      new Paragraph({ heading: HeadingLevel.HEADING_2, children: [run(heading)] }),
      ...items.flatMap(item => paragraphsOf(item, sortBy)),
    ]),
  ];
  const document = new Document({
    creator: t('Ostrel PDF (VEXA Duzavevirare)'),
    title: withoutNonXml(heading),
    styles: {
      default: {
        document: { run: { font: 'Calibri', size: 22 } },
        title: { run: { size: 40 }, paragraph: { spacing: { after: 120 } } },
        heading2: { run: { size: 28 }, paragraph: { spacing: { before: 360, after: 60 }, keepNext: true } },
      },
    },
    sections: [{ children }],
  });
  return new Uint8Array(await Packer.toArrayBuffer(document));
}

const run = (text: string, look: IRunOptions = {}) => new TextRun({ ...look, text: withoutNonXml(text) });

function paragraphsOf(item: SummaryItem, sortBy: SummarySort) {
  const [first = '', ...others] = itemParts(item, sortBy);
  const rest = others.map(part => ` — ${part}`).join('');
  return [
    new Paragraph({
      spacing: { before: 120 },
      keepNext: true,
      children: [run(first, { bold: true }), ...(rest ? [run(rest, { color: '555555' })] : [])],
    }),
    ...contentLines(item.annotation).map(line => new Paragraph({ indent: { left: 360 }, children: [run(line)] })),
    ...threadLines(item.annotation).map(
      line => new Paragraph({ indent: { left: 720 }, children: [run(line, { color: '444444' })] }),
    ),
  ];
}
