import { expect, test } from 'vitest';
import { findInText } from './findInPage';
import { textSearch } from './textSearch';

test.each([{}, { wholeWord: true }, { caseSensitive: true }, { ignoreAccents: false }])(
  'only the lines around a term are searched, and nothing is lost or told otherwise: %o',
  options => {
    const lines = [
      'renne',
      '',
      'de\u0301ja\u0300 vu',
      'Un ren-',
      'ne, deux Rennes',
      'œuvre ﬁnie',
      'a',
      'rien de tel ici, ni là',
    ];
    for (let seed = 0; seed < 60; seed++) {
      const text = Array.from({ length: 24 }, (_, rank) => lines[(seed * (rank + 3) + rank * rank) % lines.length]);
      for (const term of ['renne', 'déjà', 'ne deux', 'fini', 'a', 'a rien'])
        expect(textSearch({ kind: 'term', text: term }, options).find(text.join('\n'))).toEqual(
          findInText(text.join('\n'), [term], options),
        );
    }
  },
);
