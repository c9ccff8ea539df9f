import { expect, test } from 'vitest';
import type { PdfAExportReport } from '../copies/archiveCopy';
import { adaptationsOf, pdfaReportHtml, pointsToVerify } from './pdfaReport';

const SOUND: PdfAExportReport = {
  level: '2u',
  nonEmbeddedFonts: [],
  cmykImages: 0,
  cmykContent: false,
  annotationsWithoutAppearance: 0,
  unicodeMissing: [],
  fontsEmbedded: [],
  scriptsRemoved: 0,
  attachmentsRemoved: 0,
  protectionRemoved: false,
  remaining: [],
};

test('a report names what was changed, and all that is left', () => {
  expect([adaptationsOf(SOUND), pointsToVerify(SOUND)]).toEqual([[], []]);
  const report = { ...SOUND, cmykImages: 2, cmykContent: true, unicodeMissing: ['Symbole'], remaining: ['Reste.'] };
  expect(adaptationsOf(report).join()).toMatch('2 image(s) et couleurs du texte');
  const [fonts, ...others] = pointsToVerify(report);
  expect([fonts, others]).toEqual([expect.stringMatching('choisissez le niveau 2b'), ['Reste.']]);
  expect(pointsToVerify({ ...report, level: '4' })[0]).toMatch('choisissez le niveau 4,');
});

test('names of files and fonts are no markup in the page of a report', () => {
  const html = pdfaReportHtml('/a<b>&"c".pdf', '2b', ['<i>'], ['<script>']);
  expect(html).toMatch('/a&lt;b&gt;&amp;&quot;c&quot;.pdf<br>');
  expect(html).not.toMatch(/<i>|<script>/);
});
