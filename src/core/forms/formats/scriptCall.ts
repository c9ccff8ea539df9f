// A script that is one call of a function, and nothing else: `AFNumber_Format(2, 2, 0, 0, " €", false);`.

export interface ScriptCall {
  name: string;
  args: readonly (string | number | boolean)[];
}

const ESCAPED: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t' };

/** Other programs write "€" as "\u20ac". */
export const unescaped = (text: string) =>
  text.replace(/\\(?:u([\da-f]{4})|x([\da-f]{2})|(.))/gis, (_, long?: string, short?: string, sign = '') => {
    const code = long ?? short;
    return code ? String.fromCharCode(Number.parseInt(code, 16)) : (ESCAPED[sign] ?? sign);
  });

const ARGUMENT = /\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|(true|false)|([-+]?[\d.]+))\s*(?:,|$)/sy;

/** Much longer than any call of these functions; to read one of megabytes would take seconds. */
const LONGEST_CALL = 10_000;

export function readCall(script: string): ScriptCall | undefined {
  if (script.length > LONGEST_CALL) return undefined;
  const [, name, list = ''] = /^(\w+)\s*\((.*)\)[\s;]*$/s.exec(script.trim()) ?? [];
  if (!name) return undefined;
  const args: ScriptCall['args'][number][] = [];
  ARGUMENT.lastIndex = 0;
  while (ARGUMENT.lastIndex < list.length) {
    const [found, inDouble, inSingle, flag, number] = ARGUMENT.exec(list) ?? [];
    if (found === undefined) return undefined;
    args.push(flag ? flag === 'true' : number ? Number(number) : unescaped(inDouble ?? inSingle ?? ''));
  }
  return { name, args };
}
