import { readFileSync } from 'node:fs';
import { test } from 'vitest';
import { joinBytes } from '../../shared/joinBytes';
import { openPdf } from '../pdf/openPdf';
import { pageAlone, restOfPage } from '../pdf/pageAlone';
import { applyTextEdits } from '../text/edits/applyTextEdits';
import { readPageText } from '../text/readPageText';
import { textBlocks } from '../text/textBlocks';

test('try', async () => {
  for (const [f, n] of [
    ['/work/shared/corpus/tracemonkey_with_annotations.pdf', 0],
    ['/usr/share/doc/r-doc-pdf/manual/refman.pdf', 1000],
  ] as const) {
    const bytes = new Uint8Array(readFileSync(f));
    const doc = await openPdf(bytes);
    const cpu = () => {
      const { user, system } = process.cpuUsage();
      return (user + system) / 1000;
    };
    const rows = [];
    for (let i = 0; i < 15; i++) {
      const t0 = cpu();
      const alone = await pageAlone(doc, doc.getPage(n));
      const file = joinBytes(alone.file);
      const t1 = cpu();
      const small = await openPdf(file);
      const page = small.getPage(0);
      const t2 = cpu();
      const text = readPageText(page);
      const t3 = cpu();
      const blocks = textBlocks(text);
      const t4 = cpu();
      const b = blocks.toSorted((a, c) => c.flowText.length - a.flowText.length)[0]!;
      const t5 = cpu();
      const failed = await applyTextEdits(small, page, [
        { id: b.key, runs: b.runs, original: b.text, text: b.flowText.replace(/\w+/, 'Essai'), offset: [0, 0] },
      ]);
      const t6 = cpu();
      const rest = await restOfPage(small, alone.begun);
      const t7 = cpu();
      rows.push(
        [
          failed,
          file.length >> 10,
          rest.length >> 10,
          'alone',
          t1 - t0,
          'open',
          t2 - t1,
          'read',
          t3 - t2,
          'blocks',
          t4 - t3,
          'apply',
          t6 - t5,
          'rest',
          t7 - t6,
        ]
          .map(x => (typeof x === 'number' ? Math.round(x * 10) / 10 : x))
          .join(' '),
      );
    }
    console.log(rows.join('\n'));
  }
});
