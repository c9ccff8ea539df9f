// Builds one table of contents.
import { fill, setCoreTranslator } from '../../core/i18n';
import { buildToc } from '../../core/pages/toc/buildToc';
import { createAnswerer, type Question, type Reply } from '../../shared/workerCalls';
import { plugFonts, takeReply } from './askPage';
import type { TocBuilder } from './tocInWorker';

plugFonts();

const answer = createAnswerer<TocBuilder>(
  {
    build(order, dictionary, locale) {
      // Set anew for each order, before buildToc runs. A text that the dictionary lacks stands as
      // it is.
      setCoreTranslator(
        (text, values) => fill(dictionary.get(text) ?? text, values),
        () => locale,
      );
      return buildToc(order);
    },
  },
  reply => postMessage(reply),
);

addEventListener('message', ({ data }: MessageEvent<Question<TocBuilder> | Reply>) => {
  // Replies to what this worker itself asked come by the same channel, so they must not be
  // answered as questions.
  if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
