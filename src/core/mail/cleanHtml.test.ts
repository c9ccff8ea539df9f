import { expect, test } from 'vitest';
import { cleanHtml } from './cleanHtml';

const PICTURE = 'data:image/png;base64,AAAA';
const clean = (html: string) => cleanHtml(html, id => (id === 'known' ? PICTURE : undefined));

test.each([
  ['a script', 'a<script>fetch("//x")</script >b', 'ab'],
  ['a script without end', 'a<script>fetch("//x")', 'a'],
  ['a handler', '<p onclick="x()" class=y>a</p>', '<p class="y">a</p>'],
  ['frames', 'a<iframe src=//x>no</iframe><frame src=//x><object data=//x>instead</object>', 'ainstead'],
  ['what changes the page', '<base href=//x><meta http-equiv=refresh content=0><link rel=prefetch href=//x>a', 'a'],
  [
    'a form',
    '<form action=//x><input value=a><button formaction=//x>b</button></form>',
    '<input value="a"><button>b</button>',
  ],
  [
    'remote pictures, told by their text',
    '<img src=http://x alt="our <logo"><input type=image src=//x>',
    'our &lt;logo',
  ],
  ['other ways to a picture', '<img src="cid:known" srcset="//x 2x">', `<img src="${PICTURE}">`],
  ['files of the workstation', '<img src="file:///c:/a.png"><a href="file:///c:/a">b</a>', '<a>b</a>'],
  ['a hidden scheme', '<a href=" java&#9;script:x()">a</a>', '<a>a</a>'],
  ['a link to the web', '<a href="https://x/?a=1&amp;b=2">a</a>', '<a href="https://x/?a=1&amp;b=2">a</a>'],
  ['styles that load', '<style>@import "//x";p{background:url(//x)}</style>', '<style> p{background:none}</style>'],
  ['escapes in them', '<p style="background:\\75 r\\6c(//x);color:red">a', '<p style="background:none;color:red">a'],
  [
    'their pictures of the mail',
    '<p style="background:url(cid:known)">',
    `<p style="background:url(&quot;${PICTURE}&quot;)">`,
  ],
  ['an end of style in a style', '<style>a{}</style><img src=//x>', '<style>a{}</style>'],
  ['a tag in an attribute', '<p title="><script>x</script>">a', '<p title="&gt;&lt;script&gt;x&lt;/script&gt;">a'],
  ['what closes the tags around the mail', '</div></div></body>a<div><b>c', 'a<div><b>c</b></div>'],
  ['a body with its look', '<html><body bgcolor=red>a</body></html>b', '<div bgcolor="red">ab</div>'],
  ['a comment, and one that is cut off', 'a<!-- b --><![if !mso]>c<![endif]><!-- d', 'ac'],
  ['a tag that is cut off', 'a < b <img src="cid:kno', 'a &lt; b '],
])('%s', (_, html, cleaned) => {
  expect(clean(html)).toBe(cleaned);
});
