import { expect, test } from 'vitest';
import { processorTime } from '../../../test/processorTime';
import { inline, markdownToHtml } from './markdownToHtml';

test.each([
  ['# Titre ##', '<h3>Titre</h3>'],
  ['##### C#', '<h6>C#</h6>'],
  ['####### Sept', '<p>####### Sept</p>'],
  ['un\r\ndeux\r\rtrois', '<p>un<br>deux</p><p>trois</p>'],
  ['* * *', '<hr>'],
  ['- a\n  - b\n  suite\n- c', '<ul><li>a<ul><li>b<br>suite</li></ul></li><li>c</li></ul>'],
  ['- a\n\n- b\n\nfin', '<ul><li>a</li><li>b</li></ul><p>fin</p>'],
  ['- a\n7) b', '<ul><li>a</li></ul><ol><li>b</li></ol>'],
  ['texte\n> cité\n> encore\nfin', '<p>texte</p><blockquote><p>cité<br>encore</p></blockquote><p>fin</p>'],
  ['```js\n<b>  \n# x\n', '<pre><code>&lt;b&gt;  \n# x\n</code></pre>'],
])('%j', (source, html) => expect(markdownToHtml(source)).toBe(html));

test.each([
  ['3*4*5 **très** ~~vieux~~ _mot_ un_mot_lié', '3*4*5 <strong>très</strong> <del>vieux</del> <em>mot</em> un_mot_lié'],
  ['`**a**` *`b`*', '<code>**a**</code> <em><code>b</code></em>'],
  [
    'Voir [le *site*](https://a.fr/_x_), (http://b.fr/?a&b).',
    'Voir <a href="https://a.fr/_x_">le *site*</a>, (<a href="http://b.fr/?a&amp;b">http://b.fr/?a&amp;b</a>).',
  ],
])('the line %j', (text, html) => expect(inline(text)).toBe(html));

test.each([
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)&gt;'],
  ['[x](javascript:alert(1)) [y](file:///etc/passwd)', '[x](javascript:alert(1)) [y](file:///etc/passwd)'],
  ['[x](https://a"onclick="b)', '<a href="https://a&quot;onclick=&quot;b">x</a>'],
  // Inside the address of another link, its quotation marks would end that one.
  ['http://z[x](http://a/onclick=b)', '<a href="http://z">http://z</a><a href="http://a/onclick=b">x</a>'],
  ['[x](http://a`b`) \ue0000\ue000', '[x](<a href="http://a">http://a</a><code>b</code>) 0'],
])('%j brings no markup of its own', (text, html) => expect(inline(text)).toBe(html));

test('no text takes long', async () => {
  const patterns = [
    '*',
    '[',
    '`',
    '_',
    ' *a',
    '**a ',
    '[a](http://',
    '(http://.',
    '# ',
    ' #',
    '- ',
    '~~a',
    '> ',
    ' _a',
    '\n  - ',
  ];
  const slow: string[] = [];
  for (const pattern of patterns) {
    const source = `# ${pattern.repeat(100_000 / pattern.length)}x`;
    const ms = await processorTime(() => [source, source.slice(2)].forEach(markdownToHtml));
    if (ms > 2000) slow.push(pattern);
  }
  expect(slow).toEqual([]);
});
