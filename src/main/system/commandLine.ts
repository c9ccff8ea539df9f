/** A program's file and its arguments as one line, which Windows takes apart again (`CommandLineToArgvW`). */
export const commandLine = (parts: readonly string[]) => parts.map(quoted).join(' ');

/** A backslash means something only before a quotation mark: then it needs another one. */
const quoted = (part: string) =>
  /^[^\s"]+$/.test(part)
    ? part
    : `"${part.replace(/(\\*)("|$)/g, (_, slashes, end) => slashes + slashes + (end && '\\"'))}"`;
