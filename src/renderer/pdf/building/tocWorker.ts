// Builds one table of contents.
import { speakAs } from '../../../core/i18n';
import { buildToc } from '../../../core/pages/toc/buildToc';
import { createAnswerer, type Question, type Reply } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import type { TocBuilder } from './tocInWorker';

plugFonts();

const answer = createAnswerer<TocBuilder>(
  {
    build(order, dictionary, locale) {
      speakAs(dictionary, locale);
      return buildToc(order);
    },
  },
  reply => postMessage(reply),
);

addEventListener('message', ({ data }: MessageEvent<Question<TocBuilder> | Reply>) => {
  if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
