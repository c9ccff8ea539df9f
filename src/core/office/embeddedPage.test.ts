import { expect, test } from 'vitest';
import { embeddedPage } from './embeddedPage';

const PICTURE = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/** As the programs write it that put web pages into Word documents. */
const archive = (html: string) => `MIME-Version: 1.0
Content-Type: multipart/related; type="text/html"; boundary="----=mhtDocumentPart"

------=mhtDocumentPart
Content-Type: text/html; charset="utf-8"
Content-Transfer-Encoding: quoted-printable
Content-Location: file:///C:/fake/document.html

${html}
------=mhtDocumentPart
Content-Type: image/png
Content-Transfer-Encoding: base64
Content-Location: file:///C:/fake/image0.png

${PICTURE}
------=mhtDocumentPart--
`;

test.each([
  ['a page', '<p>Été</p>'],
  [
    'one that says what it is',
    '<?xml version="1.0"?>\n<!DOCTYPE html>\n<html><head><title>x</title></head><p>Été</p></html>',
  ],
  ['one in UTF-16', Buffer.from('\ufeff<p>Été</p>', 'utf16le')],
  ['an old one', Buffer.from('<html><meta charset="iso-8859-1"><p>Été</p></html>', 'latin1')],
  ['an archive', archive('<html><p>=C3=89t=C3=A9</p></html>')],
])('%s comes out whole', async (_case, text) => {
  expect(await embeddedPage(Buffer.from(text))).toMatch(
    /<meta charset="utf-8"><\/head><body>\s*<p>Été<\/p>\s*<\/body>/,
  );
});

test('only what it brings is shown: nothing is loaded, and nothing runs', async () => {
  const page = await embeddedPage(
    Buffer.from(
      archive(`<link rel=3Dstylesheet href=3Dhttp://x/a.css><script src=3Dhttp://x/a.js>fetch("http://x")</script>
<iframe src=3D"file:///etc/passwd"></iframe><img src=3D"http://x/b.png"><img src=3D"file:///home/user/secret.png">
<p style=3D"background:url(http://x/c.png)" onclick=3D"x()">Texte</p>
<img src=3D"file:///C:/fake/image0.png"><img src=3D"image0.png">`),
    ),
  );
  expect(page).not.toMatch(/http|file:|script|onclick|iframe/);
  expect(page?.split(`<img src="data:image/png;base64,${PICTURE}">`)).toHaveLength(3);
});

test.each(['{\\rtf1 <b>}', 'Plain text', '<?xml version="1.0"?><w:wordDocument/>', ''])('%j is no page', async text =>
  expect(await embeddedPage(Buffer.from(text))).toBeUndefined(),
);
