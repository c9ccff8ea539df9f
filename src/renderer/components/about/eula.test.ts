import { expect, test } from 'vitest';
import { eulaFor } from './eula';

test.each(['en', 'de', 'es'] as const)(
  'the licence in "%s" has the articles of the French one, and says that it is a translation',
  lang => {
    const shapeOf = ({ articles }: ReturnType<typeof eulaFor>) =>
      articles.map(({ title, text }) => [title.split(' ')[0], text.length]);
    expect(shapeOf(eulaFor(lang))).toEqual(shapeOf(eulaFor('fr')));
    expect([!!eulaFor(lang).note, !!eulaFor('fr').note]).toEqual([true, false]);
  },
);
