const ADDRESSES = ['to', 'cc', 'bcc'];

/** What a link may fill in of a mail. By others, such as "attach", mail programs add files that nobody has chosen. */
const FIELDS = [...ADDRESSES, 'subject', 'body'];

/** The "mailto:" address with these fields alone, written anew so that none of them brings another one along. */
export function plainMailLink(address: string): string {
  const [, to = '', query = ''] = /^mailto:([^?#]*)\??([^#]*)/i.exec(address) ?? [];
  const fields = query.split('&').flatMap(field => {
    const [name = '', ...value] = field.split('=');
    const known = unescaped(name).toLowerCase();
    return FIELDS.includes(known) ? `${known}=${written(known, value.join('='))}` : [];
  });
  return `mailto:${written('to', to)}${fields.length ? `?${fields.join('&')}` : ''}`;
}

function written(field: string, value: string) {
  if (field === 'body') return escaped(unescaped(value));
  // In a mail, what follows on another line would be another field.
  const inOneLine = (text: string) => escaped(unescaped(text).replace(/\p{Cc}+/gu, ' '));
  // A comma that is escaped belongs to a name, and parts no addresses.
  return ADDRESSES.includes(field) ? value.split(',').map(inOneLine).join(',') : inOneLine(value);
}

const escaped = (text: string) => encodeURIComponent(text).replaceAll("'", '%27').replaceAll('%40', '@');

function unescaped(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    // Older programs escape the bytes of Windows' letters.
    return text.replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  }
}
