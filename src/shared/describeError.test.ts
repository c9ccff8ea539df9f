import { expect, test } from 'vitest';
import { describeError } from './describeError';

const failed = (error: Error, stack: string, cause?: unknown) => Object.assign(error, { stack, cause });

const itself = failed(new Error('boucle'), 'Error: boucle');
itself.cause = itself;

test.each<[string, unknown, string, string?]>([
  [
    'an error',
    failed(new TypeError('x is null'), 'TypeError: x is null\n    at a (a.js:1:2)\n    at b (b.js:3:4)'),
    'TypeError: x is null',
    '    at a (a.js:1:2)\n    at b (b.js:3:4)',
  ],
  [
    'an error of several lines',
    failed(new Error('un\ndeux'), 'Error: un\ndeux\n    at a (a.js:1:2)'),
    'Error: un\ndeux',
    '    at a (a.js:1:2)',
  ],
  [
    'an error with its cause',
    failed(
      new Error('illisible'),
      'Error: illisible\n    at a',
      failed(new Error('EACCES'), 'Error: EACCES\n    at b'),
    ),
    'Error: illisible',
    '    at a\n    cause : Error: EACCES\n    at b',
  ],
  ['an error that is its own cause', itself, 'Error: boucle', Array(4).fill('    cause : Error: boucle').join('\n')],
  ['a text', 'plus de place', 'plus de place'],
  ['a record', { code: 5 }, '{"code":5}'],
  ['nothing', undefined, 'undefined'],
  ['what has no JSON text', 12n, '12'],
])('%s', (_, thrown, message, detail) => {
  expect(describeError(thrown)).toEqual(detail === undefined ? { message } : { message, detail });
});
