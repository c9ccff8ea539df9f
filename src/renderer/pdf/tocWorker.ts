// Builds one table of contents.
import { fill, setCoreTranslator } from '../../core/i18n';
import { type BuiltToc, buildToc, type TocOrder } from '../../core/pages/toc/buildToc';
import { plugFonts, takeReply } from './askPage';
import { createAnswerer, type Question, type Reply } from './workerCalls';

export interface TocBuilder {
  build(order: TocOrder, dictionary: ReadonlyMap<string, string>, locale: string): Promise<BuiltToc>;
}

plugFonts();

const answer = createAnswerer<TocBuilder>(
  {
    build(order, dictionary, locale) {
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
  if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
