import { realpathSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';

/** The last word of a name whose value is a secret. The short ones also end ordinary words. */
const SECRET = '(?:password|passwd|passphrase|mot-?de-?passe|token|secret|apikey|(?<!\\p{L})(?:key|clé|pwd|mdp|sig))';

const SECRETS: readonly [RegExp, string][] = [
  // User name and password in an address.
  [/:\/\/[^\s/?#"'<>]*@/g, '://***@'],
  // Node.js puts the whole command line into the error of a program that failed.
  [/(Command failed: (?:"[^"\n]*"|\S+)).*/g, '$1 …'],
  // A long random value in an address is a key, whatever its name.
  [/([?&][^=?&\s]+=)[\w-]{32,}/g, '$1***'],
  // ?token=…, --password=…, "password":"…"
  [new RegExp(`(${SECRET}(?:=|["']\\s*:\\s*))(?:"[^"\\n]*"?|'[^'\\n]*'?|[^\\s&;,)"']+)`, 'giu'), '$1***'],
];

/** The paths that lead to the user's home folder, and so tell his name. */
export function privateHomes(home = known(homedir), temporary = tmpdir()): string[] {
  const homes = [
    home,
    // Windows gives the temporary folder in the short form: C:\Users\COMPTA~1\…
    /^[a-z]:[\\/]users[\\/][^\\/]+(?=[\\/])/i.exec(temporary)?.[0] ?? '',
    // Where the home folder is a link, the system answers with its real path.
    known(() => realpathSync.native(home)),
  ].map(withoutEnd);
  return homes.filter(
    (path, at) => path && homes.findIndex(other => other.toLowerCase() === path.toLowerCase()) === at,
  );
}

/** Makes the function that hides these home folders, the user's name in other paths, and secrets. */
export function maskPrivate(homes: readonly string[]): (text: string) => string {
  const masks = [...SECRETS];
  // The longest first: one can be a part of another.
  const folders = homes.map(withoutEnd).filter(path => path.length > 3);
  folders.sort((a, b) => b.length - a.length);
  if (folders.length > 0) masks.push([anyOf(folders.map(pathPattern)), '%USERPROFILE%']);

  // Outside Windows, disks and shares are often mounted in a folder that bears the user's name.
  const users = folders.filter(path => path.startsWith('/')).map(path => namePattern(path.split('/').at(-1) ?? ''));
  if (users.length > 0) masks.push([anyOf(users.map(name => `(?<=[\\\\/])${name}(?=[\\\\/])`)), '%USERNAME%']);

  return text => masks.reduce((masked, [pattern, mask]) => masked.replace(pattern, mask), text);
}

const SEPARATORS = '[\\\\/]+';
const withoutEnd = (path: string) => path.replace(/[\\/]+$/, '');
const anyOf = (patterns: string[]) => new RegExp(patterns.join('|'), 'giu');

const pathPattern = (path: string) => {
  const [root, ...names] = path.split(/[\\/]+/).map(namePattern);
  // A path that begins with "/" takes one only: the others in file:///home/… belong to the address.
  return (root ? `${root}${SEPARATORS}` : '[\\\\/]') + names.join(SEPARATORS);
};

/** Matches a name, each character as it is or as an address encodes it. */
const namePattern = (name: string) =>
  Array.from(name, letter => {
    const encoded = Buffer.from(letter).toString('hex').replace(/../g, '%$&');
    return `(?:\\u{${letter.codePointAt(0)?.toString(16)}}|${encoded})`;
  }).join('');

function known(read: () => string): string {
  try {
    return read();
  } catch {
    return '';
  }
}
